import { handleCreateBlankGuide } from '#page/create/blank-guide';
import { followPublication } from '#page/guides/publication';
import { sweepMedia } from '#page/guides/store';
import { desktop } from '#page/outside/desktop';
import { currentSession, onSessionChange } from '#page/session/session';
import { replaceSignOut } from '#page/session/sign-out';
import { startSession } from '#page/session/start';
import { checkAccounts } from './account-check';
import { closeWindow } from './closing';
import { takeOpenedFiles } from './opened-files';
import { guardSignIn } from './sign-in-gate';
import { handleLogout } from './sign-out';

/** Starts what lives as long as the page. Fails when the cloud cannot be used at all. */
export function start(): void {
  startSession();
  replaceSignOut(() => handleLogout('fold'));
  guardSignIn();
  checkAccounts();
  followPublication();
  tellTray();
  onSessionChange(tellTray);
  desktop.onTrayAction((action) => action === 'new' && void handleCreateBlankGuide());
  desktop.onWindowCloseRequest(() => void closeWindow());
  takeOpenedFiles();
  sweepMedia().catch(() => undefined);
}

let isSignedIn: boolean | undefined;

/** The tray offers new guides to whoever is signed in. */
function tellTray(): void {
  const { user } = currentSession();
  if (user === undefined || Boolean(user) === isSignedIn) return;
  isSignedIn = Boolean(user);
  desktop.updateUserStatus(isSignedIn);
}
