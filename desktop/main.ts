/*
 * Starts the desktop app. The top-level code settles the name and the data folder, then asks for
 * the single-instance lock, and only the instance that gets it goes on to `start`. Settings and
 * cloud are prepared while Electron is still starting, and the outcome lands in `prepared`, which
 * later steps read through functions. When both are done, the startup steps run in order and end
 * with the main window. Guide files can arrive earlier than that, so their listeners are attached
 * before `start` is called.
 */
import { mkdirSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { app, dialog } from 'electron';
import type { PageConfiguration } from '#bridge/configuration';
import { startCloud } from '#cloud/server/start';
import { messageOf } from '#model/errors';
import { registerRecordingHandlers } from './capture/recording';
import { registerScreenshotHandlers } from './capture/screenshots/handlers';
import { registerSourceHandlers } from './capture/sources';
import { registerMediaHandlers, setUpMediaTools } from './media/handlers';
import { isPreviewFile } from './media/mp4/preview';
import { registerAiHandlers } from './relays/ai';
import { callProxy, selectAiService } from './relays/ai-proxy';
import { registerPublishingHandlers } from './relays/publishing/handlers';
import { registerVersionManifestHandler } from './relays/version-manifest';
import { registerWebPageHandler } from './relays/web-page/handler';
import { registerWebServiceHandler } from './relays/web-service';
import { registerYoutubeThumbnailHandler, youtubeHosts } from './relays/youtube-thumbnail';
import { handle, openBridge } from './shell/bridge';
import { registerClipboardHandlers } from './shell/clipboard';
import { registerDownloadHandlers } from './shell/downloads';
import { registerSavedFileHandlers } from './shell/saved-file';
import { programFolder } from './shell/folders';
import { openExternalUrl } from './shell/links';
import { ignoreClosedOutput, log } from './shell/log';
import { registerMediaAccessHandlers, requestMediaAccess } from './shell/media-access';
import { setMenus } from './shell/menus';
import { registerOpenedFileHandlers, guideFileIn, openGuideFile } from './shell/opened-files';
import { registerAssetHandlers } from './shell/pages/assets';
import {
  type PreparedConfiguration,
  registerPageScheme,
  servePages,
} from './shell/pages/page-scheme';
import { guardPermissions } from './shell/pages/permissions';
import { buildSetting, readBuildSettings } from './shell/settings/build-settings';
import { googleConfiguration } from './shell/settings/google-settings';
import { microsoftHosts } from './shell/settings/microsoft-settings';
import { registerSpellingHandlers } from './shell/spelling';
import { type Step, runSteps } from './shell/startup';
import { registerSignInHandlers } from './signin/handlers';
import { openMailedLink } from './signin/mailed-link';
import { startLocalServer } from './signin/picker/server';
import { registerSsoHandler } from './signin/sso/handler';
import {
  registerWindowControlHandlers,
  createMainWindow,
  focusMainWindow,
  interceptQuit,
  mainWindow,
  reopenMainWindow,
} from './windows/main-window';
import { createTray } from './windows/tray';

/**
 * Empty until the preparation ends, then either a configuration or an error message. The object is
 * replaced as a whole, so users take a function that returns it; a reference passed on early would
 * stay empty.
 */
let prepared: PreparedConfiguration = {};

/**
 * Needs no window, so it runs while Electron starts. It is a single step so that unreadable settings never
 * fall back to the wrong cloud.
 */
const preparation: Step = {
  name: 'settings and cloud',
  async run() {
    try {
      prepared = { configuration: await prepareConfiguration() };
    } catch (error) {
      // The message is kept for the pages, and the error is thrown again so that `runSteps` also
      // learns of the failure.
      prepared = { error: messageOf(error) };
      throw error;
    }
  },
};

/** Run in order once Electron is ready. All bridge handlers are registered before a page opens. */
const startupSteps: readonly Step[] = [
  { name: 'media tools', run: setUpMediaTools },
  { name: 'menus', run: setMenus },
  { name: 'media access', run: requestMediaAccess },
  { name: 'notice', run: () => log('App ready.') },
  { name: 'pages', run: () => servePages(() => prepared) },
  { name: 'permissions', run: guardPermissions },
  { name: 'folder picker', run: startLocalServer },
  { name: 'tray', run: createTray },
  { name: 'bridge', run: openBridge },
  { name: 'window controls', run: registerWindowControlHandlers },
  { name: 'assets', run: registerAssetHandlers },
  { name: 'opened files', run: registerOpenedFileHandlers },
  { name: 'downloads', run: registerDownloadHandlers },
  { name: 'saved files', run: registerSavedFileHandlers },
  { name: 'clipboard', run: registerClipboardHandlers },
  { name: 'spelling', run: registerSpellingHandlers },
  { name: 'media access of pages', run: registerMediaAccessHandlers },
  { name: 'preferences and sign-ins', run: registerSignInHandlers },
  { name: 'single sign-on', run: () => registerSsoHandler(() => prepared.configuration) },
  { name: 'web services', run: registerWebServiceHandler },
  { name: 'publishing', run: () => registerPublishingHandlers(isPreviewFile) },
  { name: 'AI relay', run: registerAiHandlers },
  { name: 'YouTube thumbnails', run: registerYoutubeThumbnailHandler },
  { name: 'version manifest', run: registerVersionManifestHandler },
  { name: 'web pages', run: registerWebPageHandler },
  { name: 'media jobs', run: () => registerMediaHandlers(callProxy) },
  { name: 'capture sources', run: registerSourceHandlers },
  { name: 'recording', run: registerRecordingHandlers },
  { name: 'screenshots', run: registerScreenshotHandlers },
  {
    name: 'version and links',
    run() {
      handle('getVersion', () => app.getVersion());
      handle('openExternal', openExternalUrl);
    },
  },
  { name: 'main window', run: createMainWindow },
];

ignoreClosedOutput();
app.setName('VELDO');
/**
 * `resolve` turns a relative override into an absolute path, based on the folder that the app was
 * started from.
 */
const userData = resolve(process.env.VELDO_USER_DATA ?? join(app.getPath('appData'), 'VELDO'));
// Electron refuses a folder that does not exist yet.
mkdirSync(userData, { recursive: true });
// Must come before the lock is requested, since Electron ties the lock to this folder: instances
// with different data folders can run side by side. `findCloud` also derives its folder from this
// path.
app.setPath('userData', userData);
// Without it, pages on Linux have no voice for reading aloud.
if (process.platform === 'linux') app.commandLine.appendSwitch('enable-speech-dispatcher');
// Also catches a failure of `start` itself, whose promise is not awaited below.
process.on('unhandledRejection', (error) => log(`Unhandled failure: ${messageOf(error)}`));

if (app.requestSingleInstanceLock()) {
  registerPageScheme();
  listenForGuideFiles();
  interceptQuit();
  // Once this event has a listener, Electron no longer quits by itself, so the handler has to do
  // it. On macOS an app stays active without windows, and `activate` can bring one back.
  app.on('window-all-closed', () => {
    if (process.platform !== 'darwin') app.quit();
  });
  void start();
} else {
  log('VELDO is running already.');
  app.quit();
}

/**
 * The preparation is started before waiting for Electron, so the two overlap and the wait is that
 * of the slower one. Both must have ended before the startup steps, because pages and single
 * sign-on use `prepared`.
 */
async function start(): Promise<void> {
  const preparing = runSteps([preparation]);
  await app.whenReady();
  await preparing;
  await runSteps(startupSteps);
  // Checks for the window itself, whatever became of the single steps: without one, the user would
  // have a running app and nothing to see.
  if (!mainWindow()) {
    dialog.showErrorBox('VELDO', 'The main window could not be opened. Please start VELDO again.');
    // Unlike `quit`, `exit` emits no `before-quit`, so no listener for it can hold up the end.
    return app.exit(1);
  }
  // Opening a guide file from the Finder, or starting the app again, activates nothing by itself.
  app.on('activate', reopenMainWindow);
  // Added only now, so that an early event cannot open a window before the bridge handlers are
  // registered. Listeners run in the order they were added, so `openGuideFile` has been called
  // with the file by the time this one runs.
  app.on('open-file', reopenMainWindow);
  app.on('second-instance', reopenMainWindow);
}

/** Guide files arrive from a second instance, from the Finder, and on Windows as a launch argument. */
function listenForGuideFiles(): void {
  // Runs in the first instance with the arguments of the second. The second one's working
  // directory comes along because a relative path among the arguments refers to that folder, not
  // to this process's own.
  app.on('second-instance', (_event, commandLine, workingDirectory) => {
    focusMainWindow();
    const file = guideFileIn(commandLine, workingDirectory);
    if (!file) return;
    log(`Second instance opened with file: ${file}`);
    openGuideFile(file);
  });
  // macOS can send this event before the app is ready, when a file launches it, so the listener
  // cannot wait for `start`.
  app.on('open-file', (event, path) => {
    event.preventDefault();
    log(`'open-file' event triggered for path: ${path}`);
    openGuideFile(path);
  });
  // `slice(1)` leaves out the path of the executable. On other platforms the expression is false
  // and the function ends here.
  const file = process.platform === 'win32' && guideFileIn(process.argv.slice(1), process.cwd());
  if (!file) return;
  log(`App started with file: ${file}`);
  openGuideFile(file);
}

async function prepareConfiguration(): Promise<PageConfiguration> {
  // Comes first because `findCloud` already asks for a build setting. Whatever throws in this
  // function ends up in `prepared.error`.
  readBuildSettings(process.env.VELDO_SETTINGS ?? join(programFolder, 'settings.json'));
  const cloud = await findCloud();
  return {
    ...cloud,
    systemLanguages: app.getPreferredSystemLanguages(),
    aiService: selectAiService(buildSetting('PROXY_URL'), cloud.embedded?.ai),
    connectivityUrl: buildSetting('CONNECTIVITY_URL'),
    legalPages: buildSetting('LEGAL_PAGES'),
    google: googleConfiguration(),
    graphOrigin: microsoftHosts().graph,
    youtubeHosts: youtubeHosts(),
    webFontUrl: buildSetting('WEB_FONT_URL'),
    portalUrl: buildSetting('KB_PORTAL_BASE_URL'),
    helpUrl: buildSetting('HELP_URL'),
  };
}

/** Uses the configured project, else an already running cloud, else starts the embedded one. */
async function findCloud(): Promise<PageConfiguration> {
  // A configured project wins over everything else, and no embedded cloud is started. The result
  // then has no `embedded` part, hence the optional access in `prepareConfiguration`.
  const cloud = buildSetting('CLOUD_PROJECT');
  if (cloud) return { cloud, sealingKey: buildSetting('SEALING_KEY') };
  const running = process.env.VELDO_CLOUD;
  // Expects the whole configuration as JSON. Malformed text throws and fails the preparation
  // instead of falling through to the embedded cloud.
  if (running) return JSON.parse(running) as PageConfiguration;
  const folder = join(app.getPath('userData'), 'cloud');
  const embedded = await startCloud({
    folder,
    log,
    aiReaderScript: join(__dirname, 'ai-reader.js'),
    openMail: openMailedLink,
  }).catch((cause: unknown) => {
    // Names the folder, since only the message reaches the pages. The original error stays
    // attached as the cause.
    throw new Error(`The cloud in ${folder} could not start: ${messageOf(cause)}`, { cause });
  });
  return embedded.configuration;
}
