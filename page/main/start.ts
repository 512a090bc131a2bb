/*
 * Brings up the page's long-lived parts in one synchronous pass. The session starts before the
 * parts that read it, such as the sign-in gate and the tray, which look at the current session at
 * once and then follow its changes. Nothing is awaited, so slow work goes on behind the first
 * screen. Only a synchronous throw reaches the caller, which then shows the failure screen in
 * place of the app.
 */
import { receiveRecordings } from '#page/create/recording/arrival';
import { watchPublication } from '#page/guides/publication';
import { maintainSearchTexts } from '#page/guides/search';
import { sweepMedia } from '#page/guides/store';
import { maintainNewGuideDefaults } from '#page/hub/new-guide-defaults';
import { watchForUpdates } from '#page/hub/updates';
import { desktop } from '#page/outside/desktop';
import { removePrivateFiles } from '#page/outside/private-files';
import { keepDriveSignedIn } from '#page/session/drive-account';
import { replaceSignOut } from '#page/session/sign-out';
import { startSession } from '#page/session/start';
import { preloadShutterSound } from '#page/ui/shutter';
import { loadSavedMusic } from '#page/video/music-choice';
import { startAccessLog } from './access-log';
import { checkAccounts } from './account-check';
import { closeWindow } from './closing';
import { importOpenedFiles } from './opened-files';
import { readZoom } from './header/zoom';
import { listenForShortcuts } from './shortcut-listener';
import { shortcuts } from './shortcuts';
import { guardSignIn } from './sign-in-gate';
import { handleLogout } from './sign-out';
import { connectTray } from './tray';
import { showUnhandledRejections } from './uncaught-errors';

/** Starts everything that lives as long as the page. Throws if the cloud cannot be used at all. */
export function start(): void {
  // Comes first, so that it is in place before any of the unawaited work below can reject.
  showUnhandledRejections();
  startSession();
  replaceSignOut(() => handleLogout({ unsavedEdits: 'save' }));
  maintainNewGuideDefaults();
  keepDriveSignedIn();
  startAccessLog();
  guardSignIn();
  checkAccounts();
  watchPublication();
  maintainSearchTexts();
  connectTray();
  listenForShortcuts(shortcuts);
  watchForUpdates();
  readZoom();
  preloadShutterSound();
  void loadSavedMusic();
  receiveRecordings();
  desktop.onWindowCloseRequest(() => void closeWindow());
  importOpenedFiles();
  // A failure here is only logged: leftover files are no reason to keep the program from starting.
  removePrivateFiles().catch((error) => console.error('Could not remove old private files', error));
  void sweepMedia();
}
