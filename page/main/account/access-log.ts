/** One entry in the access log for each sign-in. A reload of the page is not a sign-in. */
import { onHubChange } from '#page/hub/store';
import { logUserAccess } from '#page/outside/cloud/logs/logs';
import { desktop } from '#page/outside/desktop';
import { preference } from '#page/outside/preference';
import { currentSession, onSessionChange } from '#page/session/session';

const hasLoggedAccess = preference('hasLoggedAccess', false, { perRun: true });

export function startAccessLog(): void {
  onHubChange((hub, before) => {
    if (hub.isFullyAuthenticated && !before.isFullyAuthenticated) void logAccess();
  });
  // However the user was signed out, the next sign-in is a new access.
  onSessionChange(({ user }, before) => {
    if (before.user && before.user.uid !== user?.uid) hasLoggedAccess.remove();
  });
}

async function logAccess(): Promise<void> {
  const { user, userDocument } = currentSession();
  if (!user || !userDocument || hasLoggedAccess.get()) return;
  // Set first, so that a slow or failed write is never repeated.
  hasLoggedAccess.set(true);
  try {
    await logUserAccess({
      userId: user.uid,
      email: user.email,
      role: userDocument.role,
      version: await desktop.getVersion(),
      username: userDocument.name,
    });
  } catch (error) {
    console.error('Failed to log user access:', error);
  }
}
