/** Imports guide files and backups that the user chose or dropped. */
import { messageOf } from '#model/errors';
import { importData } from '#page/guides/files/import';
import { openIfIdle } from '#page/guides/idle';
import { fetchFreshLibraryData } from '#page/guides/library';
import { openGuideAction } from '#page/guides/notification-action';
import { closeGuide, handleViewGuide } from '#page/guides/open-guide';
import { type Job, runJob } from '#page/hub/jobs/run-job';
import type { NotificationContent } from '#page/hub/jobs/state';
import { dismissError, setError } from '#page/hub/messages';
import { setLibraryActiveFilter } from '#page/hub/new-guide-defaults';
import { allGuidesFilter } from '#page/hub/state';
import { leaveSettings } from '#page/hub/settings-screen';
import { currentHub } from '#page/hub/store';
import { setView } from '#page/hub/views';
import { currentSession } from '#page/session/session';
import { showModal } from '#page/ui/overlays/modals';
import { plain } from '#page/ui/text/message';
import { reasonOf } from '#page/ui/text/network-failure';
import { currentTranslation } from '#page/ui/text/translation';

/** An import removes the error message of the one before. */
const ERROR_KEY = 'import';

interface Summary {
  readonly fileCount: number;
  readonly guideIds: string[];
  readonly failures: { readonly fileName: string; readonly cause: unknown }[];
  hasBackup: boolean;
  /** Guides and folders of backups that could not be read or stored. */
  skipped: number;
  /** The titles of those that were too large. */
  readonly tooLarge: string[];
}

/** Imports the files one after another, in the background. One that fails does not stop the others. */
export async function handleBulkImportVeldFiles(files: readonly File[]): Promise<void> {
  if (!files.length || !currentSession().user || !(await closeGuide('library'))) return;
  dismissError(ERROR_KEY);
  const { t } = currentTranslation();
  const outcome = await runJob({
    title: t('notifications.importingMultipleTitle', files.length),
    display: { kind: 'bell' },
    run: (job) => importFiles(job, files),
    completed: finalNotification,
    failed: (cause) => ({ title: t('app.error.importFailed'), message: messageOf(cause) }),
  });
  if (outcome.status === 'completed' && outcome.isOwnerPresent) await showResult(outcome.result);
}

async function importFiles(job: Job, files: readonly File[]): Promise<Summary> {
  const { t } = currentTranslation();
  const fileCount = files.length;
  const summary: Summary = {
    fileCount,
    guideIds: [],
    failures: [],
    hasBackup: false,
    skipped: 0,
    tooLarge: [],
  };
  for (const [index, file] of files.entries()) {
    job.notify({
      message: t('notifications.importingMultipleProgress', index + 1, fileCount, file.name),
    });
    try {
      const result = await importData(job.userId, file, ({ imported, total }) =>
        job.notify({ message: t('notifications.importProgress', imported, total, file.name) }),
      );
      summary.guideIds.push(...result.importedGuides.map(({ id }) => id));
      summary.hasBackup ||= result.isBackup;
      summary.skipped += result.failed;
      summary.tooLarge.push(...(result.tooLarge ?? []));
    } catch (cause) {
      console.error(`Error importing file ${file.name}:`, cause);
      summary.failures.push({ fileName: file.name, cause });
    }
  }
  await fetchFreshLibraryData();
  return summary;
}

function finalNotification(summary: Summary): NotificationContent {
  const { t } = currentTranslation();
  if (hasFailed(summary))
    return { status: 'error', title: failureTitle(summary), message: reasons(summary) };
  const message = withProblems(tally(summary), summary);
  if (summary.hasBackup) return { title: t('notifications.importCompletedTitle'), message };
  const id = singleGuideId(summary);
  if (!id) return { title: t('notifications.importCompletedMultipleTitle'), message };
  return {
    title: t('notifications.importCompletedTitle'),
    message: t('notifications.importCompletedMessage'),
    action: openGuideAction(id),
  };
}

async function showResult(summary: Summary): Promise<void> {
  const { t } = currentTranslation();
  if (hasFailed(summary))
    return setError(failureTitle(summary), reasons(summary), { key: ERROR_KEY });
  const id = singleGuideId(summary);
  if (id) {
    // Behind the settings it could not be seen. If the user stays there, it waits in the library.
    if (!(await leaveSettings())) return;
    const { currentGuide } = currentHub();
    // A large file takes long enough for the user to be typing in another guide.
    if (currentGuide) await openIfIdle({ id, userId: currentGuide.userId });
    else await handleViewGuide({ id });
    return;
  }
  const isPartial = summary.failures.length + summary.skipped > 0;
  const type = isPartial ? 'warning' : 'success';
  if (!summary.hasBackup) {
    const text = isPartial ? tally(summary) : t('modals.importSuccess.multiFileMessage');
    return showModal({
      type,
      title: t('notifications.importCompletedMultipleTitle'),
      message: plain(withProblems(text, summary)),
    });
  }
  showModal({
    type,
    title: t('modals.importSuccess.backupTitle'),
    message: plain(withProblems(t('modals.importSuccess.backupMessage'), summary)),
    confirmText: t('modals.importSuccess.reloadButton'),
    onConfirm: () => void reloadLibrary(),
    comesByItself: true,
  });
}

/** Shows all guides, freshly read. Unlike a reload of the page, this spares running jobs and unsaved recordings. */
async function reloadLibrary(): Promise<void> {
  // The user may have opened a guide while the import ran.
  if (!(await leaveSettings()) || !(await closeGuide('loading'))) return;
  setLibraryActiveFilter(allGuidesFilter);
  await fetchFreshLibraryData();
  if (currentHub().view === 'loading') setView('library');
}

function hasFailed({ failures, fileCount }: Summary): boolean {
  return failures.length === fileCount;
}

function singleGuideId({ fileCount, guideIds }: Summary): string | undefined {
  return fileCount === 1 ? guideIds[0] : undefined;
}

function failureTitle({ failures }: Summary): string {
  const names = failures.map(({ fileName }) => fileName).join(', ');
  return currentTranslation().t('notifications.importErrorTitle', names);
}

/** Files that failed alike share a reason. */
function reasons({ failures }: Summary): string {
  return [...new Set(failures.map(({ cause }) => reasonOf(cause)))].join(' ');
}

function tally({ failures, fileCount }: Summary): string {
  return currentTranslation().t(
    'notifications.importCompletedMultipleMessage',
    fileCount - failures.length,
    fileCount,
  );
}

/** Appends what was left out of an import that otherwise succeeded. */
function withProblems(text: string, summary: Summary): string {
  const { t } = currentTranslation();
  const sentences = [text];
  if (summary.skipped) sentences.push(t('notifications.importSkippedMessage', summary.skipped));
  if (summary.tooLarge.length)
    sentences.push(t('notifications.importTooLargeMessage', summary.tooLarge.join(', ')));
  if (summary.failures.length && !hasFailed(summary)) sentences.push(failureTitle(summary));
  return sentences.join(' ');
}
