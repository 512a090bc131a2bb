import { join } from 'node:path';
import { app, dialog } from 'electron';
import type { PageConfiguration } from '#bridge/configuration';
import { startCloud } from '#cloud/server/start';
import { answerRecording } from './capture/recording';
import { answerSources } from './capture/sources';
import { answerAssets } from './shell/assets';
import { handle, openBridge } from './shell/bridge';
import { buildSetting, readBuildSettings } from './shell/build-settings';
import { answerClipboard } from './shell/clipboard';
import { followDownloads } from './shell/downloads';
import { programFolder } from './shell/folders';
import { openOutside } from './shell/links';
import { log, messageOf } from './shell/log';
import { answerMediaAccess, requestMediaAccess } from './shell/media-access';
import { setMenus } from './shell/menus';
import { answerOpenedFiles, guideFileIn, openGuideFile } from './shell/opened-files';
import { registerPageScheme, servePages } from './shell/page-scheme';
import { guardPermissions } from './shell/permissions';
import { answerSpelling } from './shell/spelling';
import { type Step, runSteps } from './shell/startup';
import {
  answerWindowControls,
  createMainWindow,
  focusMainWindow,
  holdBackQuit,
  mainWindow,
} from './windows/main-window';
import { createTray } from './windows/tray';

/** What pages are told before their first script runs. */
let pageConfiguration: PageConfiguration | undefined;

/**
 * Needs no window, and runs while the shell starts. One step: with settings that cannot be read, people would
 * otherwise find themselves in another cloud than their own.
 */
const preparation: Step = {
  name: 'settings and cloud',
  async run() {
    readBuildSettings(process.env.VELDO_SETTINGS ?? join(programFolder, 'settings.json'));
    pageConfiguration = { ...(await findCloud()), legalPages: buildSetting('LEGAL_PAGES') };
  },
};

/** In this order, once the shell is ready. Every member of the bridge is answered before a page opens. */
const startUp: readonly Step[] = [
  { name: 'menus', run: setMenus },
  { name: 'media access', run: requestMediaAccess },
  { name: 'notice', run: () => log('App ready.') },
  { name: 'pages', run: () => servePages(() => pageConfiguration) },
  { name: 'permissions', run: guardPermissions },
  { name: 'tray', run: createTray },
  { name: 'bridge', run: openBridge },
  { name: 'window controls', run: answerWindowControls },
  { name: 'assets', run: answerAssets },
  { name: 'opened files', run: answerOpenedFiles },
  { name: 'downloads', run: followDownloads },
  { name: 'clipboard', run: answerClipboard },
  { name: 'spelling', run: answerSpelling },
  { name: 'media access of pages', run: answerMediaAccess },
  { name: 'capture sources', run: answerSources },
  { name: 'recording', run: answerRecording },
  {
    name: 'version and links',
    run() {
      handle('getVersion', () => app.getVersion());
      handle('openExternal', openOutside);
    },
  },
  { name: 'main window', run: createMainWindow },
];

app.setName('VELDO');
app.setPath('userData', process.env.VELDO_USER_DATA ?? join(app.getPath('appData'), 'VELDO'));
// The input hook and the placement of windows need X11.
if (process.platform === 'linux') app.commandLine.appendSwitch('ozone-platform', 'x11');
process.on('unhandledRejection', (error) => log(`Unhandled failure: ${messageOf(error)}`));

if (app.requestSingleInstanceLock()) {
  registerPageScheme();
  takeGuideFiles();
  holdBackQuit();
  app.on('window-all-closed', () => {
    if (process.platform !== 'darwin') app.quit();
  });
  void start();
} else {
  log('VELDO is running already.');
  app.quit();
}

async function start(): Promise<void> {
  const prepared = runSteps([preparation]);
  await app.whenReady();
  await prepared;
  await runSteps(startUp);
  if (!mainWindow()) {
    dialog.showErrorBox('VELDO', 'The main window could not be opened. Please start VELDO again.');
    return app.exit(1);
  }
  app.on('activate', () => {
    if (!mainWindow()) createMainWindow();
  });
}

/** Guide files come from a second start, from the Finder, and on Windows with the first start. */
function takeGuideFiles(): void {
  app.on('second-instance', (_event, commandLine, workingDirectory) => {
    focusMainWindow();
    const file = guideFileIn(commandLine, workingDirectory);
    if (!file) return;
    log(`Second instance opened with file: ${file}`);
    openGuideFile(file);
  });
  app.on('open-file', (event, path) => {
    event.preventDefault();
    log(`'open-file' event triggered for path: ${path}`);
    openGuideFile(path);
  });
  const file = process.platform === 'win32' && guideFileIn(process.argv.slice(1), process.cwd());
  if (!file) return;
  log(`App started with file: ${file}`);
  openGuideFile(file);
}

/** The project that this build is set up with, the cloud that another program runs, or one of its own. */
async function findCloud(): Promise<PageConfiguration> {
  const cloud = buildSetting('CLOUD_PROJECT');
  if (cloud) return { cloud, sealingKey: buildSetting('SEALING_KEY') };
  const running = process.env.VELDO_CLOUD;
  if (running) return JSON.parse(running) as PageConfiguration;
  const own = await startCloud({
    folder: join(app.getPath('userData'), 'cloud'),
    log,
    openMail: (link) => void openOutside(link),
  });
  return own.configuration;
}
