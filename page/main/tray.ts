import { handleCreateBlankGuide } from '#page/create/blank-guide';
import { onHubChange } from '#page/hub/store';
import { desktop } from '#page/outside/desktop';
import { currentSession, onSessionChange } from '#page/session/session';

/** The tray offers new guides to whoever is signed in. */
export function followTray(): void {
  tellTray();
  onSessionChange(tellTray);
  // A choice that opened this window is kept until somebody listens: the page can act on it once the list shows.
  const stop = onHubChange(({ view }) => {
    if (view !== 'library') return;
    stop();
    desktop.onTrayAction((action) => action === 'new' && void handleCreateBlankGuide());
  });
}

let isSignedIn: boolean | undefined;

function tellTray(): void {
  const { user } = currentSession();
  if (user === undefined || Boolean(user) === isSignedIn) return;
  isSignedIn = Boolean(user);
  desktop.updateUserStatus(isSignedIn);
}
