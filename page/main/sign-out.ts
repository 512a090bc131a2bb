import { releaseGuide } from '#page/guides/open-guide';
import { noGuide } from '#page/guides/state';
import { changeHub } from '#page/hub/store';
import { setView } from '#page/hub/views';
import { logoutUser } from '#page/outside/cloud/accounts';
import { beginSession } from '#page/session/session';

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
