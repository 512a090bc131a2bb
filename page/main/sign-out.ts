import { releaseGuide } from '../guides/open-guide';
import { noGuide } from '../guides/state';
import { changeHub } from '../hub/store';
import { setView } from '../hub/views';
import { logoutUser } from '../outside/cloud/accounts';
import { beginSession } from '../session/session';

/** Signs out when the open guide is saved. "fold" is for when the user has no choice: see `releaseGuide`. */
export async function handleLogout(edits: 'ask' | 'fold' = 'ask'): Promise<void> {
  if (!(await releaseGuide(edits))) return;
  setView('loading');
  changeHub(noGuide);
  try {
    await logoutUser();
  } catch (error) {
    console.error('Error logging out:', error);
    beginSession(null);
  }
}
