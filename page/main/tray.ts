import { handleCreateBlankGuide } from '#page/create/blank-guide';
import { onHubChange } from '#page/hub/store';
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
    desktop.onTrayAction((action) => action === 'new' && void handleCreateBlankGuide());
  });
}

let isSignedIn: boolean | undefined;

function updateTray(): void {
  const { user } = currentSession();
  if (user === undefined || Boolean(user) === isSignedIn) return;
  isSignedIn = Boolean(user);
  desktop.updateUserStatus(isSignedIn);
}
