import { closeEditBoxes } from '#page/guides/edit-boxes';
import { releaseGuide } from '#page/guides/open-guide';
import { openDialog } from '#page/hub/dialogs';
import { leaveSettings } from '#page/hub/settings-screen';
import { currentHub, onHubChange } from '#page/hub/store';
import { desktop } from '#page/outside/desktop';
import { currentSession, onSessionChange } from '#page/session/session';

/** Tells the tray whether a user is signed in, and runs its actions. */
export function connectTray(): void {
  updateTray();
  onSessionChange(updateTray);
  // A tray action is queued until the page subscribes, which it does once the library shows.
  const unsubscribe = onHubChange(({ view }) => {
    if (view !== 'library') return;
    unsubscribe();
    desktop.onTrayAction((action) => action === 'new' && void openChooser());
  });
}

/**
 * The settings close first, or the new guide would open behind them. The open guide is saved, and stays open under the
 * chooser. Its edit box closes, as after every such question.
 */
async function openChooser(): Promise<void> {
  const isAdmitted = () => currentHub().isFullyAuthenticated;
  if (!isAdmitted() || !(await leaveSettings()) || !(await releaseGuide()) || !isAdmitted()) return;
  closeEditBoxes();
  openDialog('creator', {});
}

let isSignedIn: boolean | undefined;

function updateTray(): void {
  const { user } = currentSession();
  if (user === undefined || Boolean(user) === isSignedIn) return;
  isSignedIn = Boolean(user);
  desktop.updateUserStatus(isSignedIn);
}
