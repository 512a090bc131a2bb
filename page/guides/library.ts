/** The list of the signed-in user's guides, and the way back to it. */
import { setError, setTopNotification } from '#page/hub/messages';
import { changeHub, currentHub, type Hub } from '#page/hub/store';
import { setView } from '#page/hub/views';
import { currentSession } from '#page/session/session';
import { currentTranslation } from '#page/ui/translation';
import { inTime } from './in-time';
import { releaseGuide } from './open-guide';
import { noGuide } from './state';
import { deleteAllDataForUser, getFoldersForUser, getGuidesForUser } from './store';

const patience = 60_000;

/** The first reading of the list that is wanted now. */
let reading: object | undefined;

/** Reads the library for the first time since the user signed in, and shows it. */
export async function fetchLibraryData(userId: string): Promise<void> {
  const mine = {};
  reading = mine;
  changeHub({ isDataLoadedForCurrentUser: true });
  setView('loading');
  try {
    const lists = await inTime(readLists(userId), patience, 'Timeout loading library data');
    if (reading !== mine) return;
    changeHub(lists);
    const { view, currentGuide } = currentHub();
    // A guide that could not be saved before the same user signed out is still there.
    const isBack = currentGuide?.userId === userId;
    if (view === 'loading') setView(isBack ? 'viewer' : 'library');
  } catch (cause) {
    if (reading !== mine) return;
    changeHub({ isDataLoadedForCurrentUser: false });
    setError(currentTranslation().t('app.error.loadLibrary'), cause, 'error');
  }
}

/** Nobody is there who may see the guides. */
export function forgetLibrary(): void {
  reading = undefined;
  changeHub({ isDataLoadedForCurrentUser: false, guides: [], folders: [] });
}

/** Reads the list again, after something else than a save of the open guide has changed it. */
export async function fetchFreshLibraryData(): Promise<void> {
  const { user } = currentSession();
  if (!user) return;
  try {
    const lists = await readLists(user.uid);
    if (currentSession().user?.uid === user.uid) changeHub(lists);
  } catch (cause) {
    setError(currentTranslation().t('app.error.loadLibrary'), cause);
  }
}

/** Reads once more when a guide was saved and listed meanwhile: its entry is newer than what was read. */
async function readLists(userId: string): Promise<Pick<Hub, 'guides' | 'folders'>> {
  const before = currentHub().guides;
  const [guides, folders] = await Promise.all([
    getGuidesForUser(userId),
    getFoldersForUser(userId),
  ]);
  return currentHub().guides === before ? { guides, folders } : readLists(userId);
}

/** Leaves the open guide, or an error, for the list. */
export async function handleBackToLibrary(): Promise<void> {
  if (!(await releaseGuide('ask'))) return;
  changeHub({ ...noGuide, error: undefined });
  const { isFullyAuthenticated, isDataLoadedForCurrentUser } = currentHub();
  const { user } = currentSession();
  if (isFullyAuthenticated && user && !isDataLoadedForCurrentUser)
    return fetchLibraryData(user.uid);
  setView('library');
}

/** Deletes every guide and folder of the signed-in user on this machine. */
export async function handleDeleteAllData(): Promise<void> {
  const { user } = currentSession();
  if (!user) return;
  const { t } = currentTranslation();
  const { initialGuideOnOpen } = currentHub();
  // Until it is gone too, no save may write the open guide again.
  changeHub({ initialGuideOnOpen: undefined });
  try {
    await deleteAllDataForUser(user.uid);
  } catch (cause) {
    changeHub({ initialGuideOnOpen });
    return setError(t('app.error.deleteAllData'), cause);
  }
  changeHub(noGuide);
  if (currentHub().view === 'viewer') setView('library');
  await fetchFreshLibraryData();
  setTopNotification({ message: t('notifications.dataDeletedMessage'), type: 'success' });
}
