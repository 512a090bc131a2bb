import { create } from 'zustand';
import { writeBackup } from '#page/guides/files/backup';
import { failOnClosedMedia } from '#page/hub/closed-media';
import { reasonOf } from '#page/ui/text/network-failure';
import { writeSavedFile } from '#page/outside/saved-file';
import { currentSession } from '#page/session/session';
import { showModal } from '#page/ui/overlays/modals';
import { plain } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import { backupHistory } from './history';

/** Outlives the screen and the session. */
export const useIsExporting = create<boolean>(() => false);

/** Saves a backup of the user's guides and folders where the user wants it, and records it. */
export async function handleExportData(): Promise<void> {
  const { user } = currentSession();
  if (!user || useIsExporting.getState()) return;
  useIsExporting.setState(true);
  try {
    await saveBackup(user.uid);
  } catch (cause) {
    const title = currentTranslation().t('app.error.exportFailed');
    showModal({ type: 'error', title, message: plain(reasonOf(cause)) });
  } finally {
    useIsExporting.setState(false);
  }
}

async function saveBackup(userId: string): Promise<void> {
  const date = new Date().toISOString();
  const defaultName = `VELDO_Backup_${date.slice(0, 'yyyy-mm-dd'.length)}.veldb`;
  let incomplete: readonly string[] = [];
  const file = await writeSavedFile(defaultName, async (writer) => {
    incomplete = await failOnClosedMedia(writeBackup(userId, writer));
  });
  if (!file) return;
  const history = backupHistory(userId);
  history.set([{ date, size: file.size, fileName: file.name }, ...history.get()]);
  if (!incomplete.length || currentSession().user?.uid !== userId) return;
  const { t } = currentTranslation();
  showModal({
    type: 'warning',
    title: t('settings.backupTitle'),
    message: plain(t('settings.backupIncomplete', incomplete.join(', '))),
  });
}
