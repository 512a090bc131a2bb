/*
 * Runs a backup as a job and reports how it went. handleExportData admits one export at a time and
 * hands saveBackup to runJob; saveBackup has the file written, then records it in the user's
 * history. A cancelled save ends quietly, a failure leads to a notification and a dialog, and
 * incomplete guides give a warning on a backup that still counts as made.
 */
import { create } from 'zustand';
import { writeBackup } from '#page/guides/files/backup';
import { failOnClosedMedia } from '#page/hub/closed-media';
import { runJob } from '#page/hub/jobs/run-job';
import { reasonOf } from '#page/ui/text/network-failure';
import { type SavedFile, writeSavedFile } from '#page/outside/saved-file';
import { currentSession } from '#page/session/session';
import { showModal } from '#page/ui/overlays/modals';
import { plain } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import { backupHistory } from './history';

interface Backup {
  readonly file: SavedFile;
  /** Says which guides are incomplete. */
  readonly warning: string | undefined;
}

/** Outlives the screen and the session. */
export const useIsExporting = create<boolean>(() => false);

/** Saves a backup of the user's guides and folders where the user wants it, and records it. */
export async function handleExportData(): Promise<void> {
  // Nothing is awaited between this check and setting the flag, so two quick calls cannot both get
  // through.
  if (!currentSession().user || useIsExporting.getState()) return;
  useIsExporting.setState(true);
  const { t } = currentTranslation();
  const failureTitle = t('app.error.exportFailed');
  const outcome = await runJob({
    title: t('export.generating', t('settings.menu.backup')),
    display: { kind: 'bell' },
    // Uses the user that the job names, since the session may change before the backup is done.
    run: ({ userId }) => saveBackup(userId),
    completed: (backup) =>
      backup && {
        title: t('notifications.exportCompleted', backup.file.name),
        message: backup.warning,
      },
    failed: (cause) => ({ title: failureTitle, message: reasonOf(cause) }),
  });
  // Reached after a failure as well, because runJob returns it as an outcome instead of throwing
  // it.
  useIsExporting.setState(false);
  if (outcome.status === 'failed')
    showModal({ type: 'error', title: failureTitle, message: plain(reasonOf(outcome.cause)) });
}

/** Resolves to undefined if the user cancels. */
async function saveBackup(userId: string): Promise<Backup | undefined> {
  // One moment serves both the proposed name and the record. The name takes the first ten
  // characters, which are the day in UTC.
  const date = new Date().toISOString();
  const defaultName = `VELDO_Backup_${date.slice(0, 'yyyy-mm-dd'.length)}.veldb`;
  let incomplete: readonly string[] = [];
  // The list of incomplete guides is filled in while the file is written, so it may be read only
  // after this resolves.
  const file = await writeSavedFile(defaultName, async (writer) => {
    // Here too, so that the unfinished file is removed.
    incomplete = await failOnClosedMedia(writeBackup(userId, writer));
  });
  if (!file) return undefined;
  const history = backupHistory(userId);
  // Puts the new record in front, which keeps the list newest first.
  history.set([{ date, size: file.size, fileName: file.name }, ...history.get()]);
  if (!incomplete.length) return { file, warning: undefined };
  const { t } = currentTranslation();
  const warning = t('settings.backupIncomplete', incomplete.join(', '));
  // If someone else has signed in meanwhile, the dialog is left out, as it names another user's
  // guides. The warning still goes back to the job for its notification.
  if (currentSession().user?.uid === userId)
    showModal({ type: 'warning', title: t('settings.backupTitle'), message: plain(warning) });
  return { file, warning };
}
