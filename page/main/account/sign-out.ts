import { closeGuide, type ReleaseOptions } from '#page/guides/open-guide';
import { logoutUser } from '#page/outside/cloud/accounts/accounts';
import { beginSession } from '#page/session/session';

/** Saves and closes the open guide, then signs out. With `unsavedEdits: 'save'` the user has no choice, and is not asked. */
export async function handleLogout(options?: ReleaseOptions): Promise<void> {
  if (!(await closeGuide('loading', options))) return;
  try {
    await logoutUser();
  } catch (error) {
    console.error('Error logging out:', error);
    beginSession(null);
  }
}
