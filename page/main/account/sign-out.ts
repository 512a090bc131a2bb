import { wouldLoseRecording } from '#page/create/recording/safe-copies';
import { closeGuide, type ReleaseOptions } from '#page/guides/open-guide';
import { confirmSignOutWithRecordings } from '#page/hub/jobs/only-copies';
import { logoutUser } from '#page/outside/cloud/accounts/accounts';
import { beginSession, currentSession } from '#page/session/session';

/** Saves and closes the open guide, then signs out. With `unsavedEdits: 'save'` the user has no choice, and is not asked. */
export async function handleLogout(options?: ReleaseOptions): Promise<void> {
  const mustAsk =
    options?.unsavedEdits !== 'save' && wouldLoseRecording(currentSession().user?.uid);
  if (mustAsk && !(await confirmSignOutWithRecordings())) return;
  if (!(await closeGuide('loading', options))) return;
  try {
    await logoutUser();
  } catch (error) {
    console.error('Error logging out:', error);
    beginSession(null);
  }
}
