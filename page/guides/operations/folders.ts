/** Creating, editing and deleting folders. A failure is shown, and returns false. */
import { changeHub, currentHub } from '#page/hub/store';
import { currentSession } from '#page/session/session';
import { ask } from '#page/ui/overlays/modals';
import { message } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import { fetchFreshLibraryData } from '../library';
import { changeGuide } from '../open-guide';
import {
  createFolder,
  deleteFolderAndReassignGuides,
  getFoldersForUser,
  updateFolder,
} from '../store';
import { attempt } from './attempt';

export function handleCreateFolder(name: string, color: string | undefined): Promise<boolean> {
  return attempt(currentTranslation().t('app.error.createFolder'), async (userId) => {
    await createFolder(name, userId, color);
    await reloadFolders(userId);
  });
}

/** Without a colour, the folder takes the default look. */
export function handleRenameFolder(
  id: string,
  name: string,
  color: string | undefined,
): Promise<boolean> {
  return attempt('Failed to update folder.', async (userId) => {
    await updateFolder(id, name, color);
    await reloadFolders(userId);
  });
}

/** Asks, and then deletes the folder. Its guides stay, in no folder. */
export async function handleDeleteFolderWithConfirm(id: string, name: string): Promise<boolean> {
  const { t } = currentTranslation();
  const answer = await ask({
    type: 'warning',
    title: t('modals.confirmDelete.folderTitle'),
    message: message(t, 'library.confirmDeleteFolder', name),
    confirmText: t('modals.confirmDelete.confirmText'),
    isDestructive: true,
  });
  return answer === 'confirmed' && attempt(t('app.error.deleteFolder'), () => deleteFolder(id));
}

async function deleteFolder(id: string): Promise<void> {
  await deleteFolderAndReassignGuides(id);
  await fetchFreshLibraryData();
  // The next save of the open guide would file it in the deleted folder again.
  const { initialGuideOnOpen, currentGuide } = currentHub();
  if (initialGuideOnOpen && currentGuide?.folderId === id) {
    await changeGuide(currentGuide.id, (guide) => ({ ...guide, folderId: null }));
  }
}

async function reloadFolders(userId: string): Promise<void> {
  const folders = await getFoldersForUser(userId);
  if (currentSession().user?.uid === userId) changeHub({ folders });
}
