import { dismissError, setError } from '#page/hub/messages';
import { currentSession } from '#page/session/session';

/**
 * Runs an operation of the signed-in user. If it fails, shows the error under `errorTitle` and returns false.
 * The next attempt with that title removes the error.
 */
export async function attempt(
  errorTitle: string,
  work: (userId: string) => Promise<unknown>,
): Promise<boolean> {
  dismissError(errorTitle);
  try {
    const { user } = currentSession();
    if (!user) throw new Error('User not authenticated.');
    await work(user.uid);
    return true;
  } catch (cause) {
    console.error(errorTitle, cause);
    setError(errorTitle, cause, { key: errorTitle });
    return false;
  }
}
