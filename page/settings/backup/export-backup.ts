import { create } from 'zustand';
import { messageOf } from '#model/errors';
import { discardBackup, writeBackup } from '#page/guides/files/backup';
import { downloadBlob } from '#page/outside/download';
import { currentSession } from '#page/session/session';
import { showModal } from '#page/ui/overlays/modals';
import { plain } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import { backupHistory } from './history';

/** Outlives the screen and the session: all backups share one temporary file, so only one may run. */
export const useIsExporting = create<boolean>(() => false);

/** Downloads a backup of the user's guides and folders, and records it once the file is saved. */
export async function handleExportData(): Promise<void> {
  const { user } = currentSession();
  if (!user || useIsExporting.getState()) return;
  useIsExporting.setState(true);
  try {
    await downloadBackup(user.uid);
  } catch (cause) {
    const title = currentTranslation().t('app.error.exportFailed');
    showModal({ type: 'error', title, message: plain(messageOf(cause)) });
  } finally {
    await discardBackup().catch((error) => console.warn('The backup was not discarded:', error));
    useIsExporting.setState(false);
  }
}

async function downloadBackup(userId: string): Promise<void> {
  const { file, incomplete } = await writeBackup(userId);
  const date = new Date().toISOString();
  const fileName = `VELDO_Backup_${date.slice(0, 'yyyy-mm-dd'.length)}.veldb`;
  const { state } = await downloadBlob(new Blob([file], { type: 'application/jsonl' }), fileName);
  if (state !== 'completed') return;
  const history = backupHistory(userId);
  history.set([{ date, size: file.size, fileName }, ...history.get()]);
  if (!incomplete.length || currentSession().user?.uid !== userId) return;
  const { t } = currentTranslation();
  showModal({
    type: 'warning',
    title: t('settings.backupTitle'),
    message: plain(t('settings.backupIncomplete', incomplete.join(', '))),
  });
}
