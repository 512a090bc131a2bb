import { handleCreateBlankGuide } from '#page/create/blank-guide';
import { onHubChange } from '#page/hub/store';
import { desktop } from '#page/outside/desktop';
import { currentSession, onSessionChange } from '#page/session/session';

/** The tray offers new guides to whoever is signed in. */
export function followTray(): void {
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
