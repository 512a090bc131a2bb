import { join } from 'node:path';
import { app, dialog } from 'electron';
import type { PageConfiguration } from '#bridge/configuration';
import { answerAssets } from './shell/assets';
import { handle, openBridge } from './shell/bridge';
import { buildSetting, readBuildSettings } from './shell/build-settings';
import { programFolder } from './shell/folders';
import { openOutside } from './shell/links';
import { log, messageOf } from './shell/log';
import { registerPageScheme, servePages } from './shell/page-scheme';
import { runSteps } from './shell/startup';
import { answerWindowControls, createMainWindow, mainWindow } from './windows/main-window';

/** What pages are told before their first script runs. */
const configuration: { pages?: PageConfiguration } = {};

app.setName('VELDO');
app.setPath('userData', process.env.VELDO_USER_DATA ?? join(app.getPath('appData'), 'VELDO'));
// The input hook and the placement of windows need X11.
if (process.platform === 'linux') app.commandLine.appendSwitch('ozone-platform', 'x11');
process.on('unhandledRejection', (error) => log(`Unhandled failure: ${messageOf(error)}`));

if (app.requestSingleInstanceLock()) {
  registerPageScheme();
  app.on('window-all-closed', () => {
    if (process.platform !== 'darwin') app.quit();
  });
  void app.whenReady().then(start);
} else {
  app.quit();
}

async function start(): Promise<void> {
  await runSteps([
    {
      name: 'build settings',
      run: () =>
        readBuildSettings(process.env.VELDO_SETTINGS ?? join(programFolder, 'settings.json')),
    },
    {
      name: 'pages',
      run() {
        const cloud = buildSetting('CLOUD_PROJECT');
        if (cloud) configuration.pages = { cloud };
        servePages(() => configuration.pages);
      },
    },
    { name: 'bridge', run: openBridge },
    {
      name: 'members of the bridge',
      run() {
        answerWindowControls();
        answerAssets();
        handle('getVersion', () => app.getVersion());
        handle('openExternal', openOutside);
      },
    },
    { name: 'main window', run: createMainWindow },
  ]);
  if (mainWindow()) return;
  dialog.showErrorBox('VELDO', 'The main window could not be opened. Please start VELDO again.');
  app.exit(1);
}
