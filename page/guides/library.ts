/** The list of the signed-in user's guides, and the way back to it. */
import { withTimeout } from '#model/with-timeout';
import { noGuide } from '#page/hub/guide-state';
import { discardRecordings } from '#page/hub/jobs/only-copies';
import { dismissError, setError, setTopNotification, showErrorView } from '#page/hub/messages';
import { changeHub, currentHub, type Hub } from '#page/hub/store';
import { setView } from '#page/hub/views';
import { removeRecordingsOf } from '#page/outside/recordings/recordings';
import { currentSession } from '#page/session/session';
import { currentTranslation } from '#page/ui/text/translation';
import { releaseGuide } from './open-guide';
import { deleteAllDataForUser, getFoldersForUser, getGuidesForUser } from './store';

const loadTimeoutMs = 60_000;
const deleteErrorKey = 'delete-all-data';

/** Identifies the initial load whose result is still wanted. */
let activeLoad: object | undefined;

/** Loads the library after a sign-in, and shows it. */
export async function fetchLibraryData(userId: string): Promise<void> {
  const load = {};
  activeLoad = load;
  changeHub({ isDataLoadedForCurrentUser: true });
  setView('loading');
  try {
    const lists = await withTimeout(
      readLists(userId),
      loadTimeoutMs,
      'Timeout loading library data',
    );
    if (activeLoad !== load) return;
    changeHub(lists);
    const { view, currentGuide } = currentHub();
    // A guide that could not be saved before the same user signed out is still there.
    const isBack = currentGuide?.userId === userId;
    if (view === 'loading') setView(isBack ? 'viewer' : 'library');
  } catch (cause) {
    if (activeLoad !== load) return;
    changeHub({ isDataLoadedForCurrentUser: false });
    showErrorView(currentTranslation().t('app.error.loadLibrary'), cause);
  }
}

/** Clears the list at sign-out. */
export function forgetLibrary(): void {
  activeLoad = undefined;
  changeHub({ isDataLoadedForCurrentUser: false, guides: [], folders: [] });
}

/** Reloads the list after a change that went past `listGuide`, such as an import or a deletion. */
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

/** Retries if a guide or a folder was saved and listed meanwhile: its entry is newer than what was read. */
async function readLists(userId: string): Promise<Pick<Hub, 'guides' | 'folders'>> {
  const before = currentHub();
  const [guides, folders] = await Promise.all([
    getGuidesForUser(userId),
    getFoldersForUser(userId),
  ]);
  const now = currentHub();
  const isLatest = now.guides === before.guides && now.folders === before.folders;
  return isLatest ? { guides, folders } : readLists(userId);
}

/** Leaves the open guide, or an error, for the list. */
export async function handleBackToLibrary(): Promise<void> {
  if (!(await releaseGuide())) return;
  changeHub({ ...noGuide, error: undefined });
  const { isFullyAuthenticated, isDataLoadedForCurrentUser } = currentHub();
  const { user } = currentSession();
  if (isFullyAuthenticated && user && !isDataLoadedForCurrentUser)
    return fetchLibraryData(user.uid);
  setView('library');
}

/** Deletes every guide and folder of the signed-in user on this machine, and the recordings that have no guide yet. */
export async function handleDeleteAllData(): Promise<void> {
  const { user } = currentSession();
  if (!user) return;
  const { t } = currentTranslation();
  const { initialGuideOnOpen } = currentHub();
  // Until it is gone too, no save may write the open guide again.
  changeHub({ initialGuideOnOpen: undefined });
  try {
    discardRecordings(user.uid);
    await removeRecordingsOf(user.uid);
    await deleteAllDataForUser(user.uid);
  } catch (cause) {
    changeHub({ initialGuideOnOpen });
    return setError(t('app.error.deleteAllData'), cause, { key: deleteErrorKey });
  }
  dismissError(deleteErrorKey);
  changeHub(noGuide);
  if (currentHub().view === 'viewer') setView('library');
  await fetchFreshLibraryData();
  setTopNotification({ message: t('notifications.dataDeletedMessage'), type: 'success' });
}
