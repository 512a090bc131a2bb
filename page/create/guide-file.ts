import { messageOf } from '#model/errors';
import type { Guide } from '#model/guide/guide';
import { maxOpenedFileLength } from '#model/guide/opened-file';
import { importData } from '#page/guides/files/import';
import { isBackup } from '#page/guides/files/is-backup';
import { fetchFreshLibraryData } from '#page/guides/library';
import { openGuideAction } from '#page/guides/notification-action';
import { handleViewGuide } from '#page/guides/open-guide';
import { runJob } from '#page/hub/jobs/run-job';
import { setError } from '#page/hub/messages';
import { leaveSettings } from '#page/hub/settings-screen';
import { currentSession } from '#page/session/session';
import { showModal } from '#page/ui/overlays/modals';
import { plain } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';

/** The imported guide, or why the file must be imported from the library. */
type Imported = { readonly guide: Guide } | { readonly refusal: string };

/** Stores the guide of a file that was opened with the program, and shows it. Backups are refused. */
export async function handleImportVeldContent(content: string, fileName: string): Promise<void> {
  if (!currentSession().user) return;
  const { t } = currentTranslation();
  const outcome = await runJob({
    title: t('notifications.importingTitle', fileName),
    display: { kind: 'bell' },
    run: (job) => importGuide(job.userId, content, fileName),
    completed: (imported) =>
      'guide' in imported
        ? {
            title: t('notifications.importCompletedTitle'),
            action: openGuideAction(imported.guide.id),
          }
        : {
            status: 'error',
            title: 'Import Failed',
            message: 'Backup files must be imported via the library view.',
          },
    failed: (cause) => ({
      title: t('notifications.importErrorTitle', fileName),
      message: messageOf(cause),
    }),
  });
  if (!outcome.isOwnerPresent || outcome.status === 'cancelled') return;
  if (outcome.status === 'failed') return setError(t('app.error.importFailed'), outcome.cause);
  const { result } = outcome;
  if ('guide' in result) {
    // Behind the settings it could not be seen. If the user stays there, it waits in the library.
    if (await leaveSettings()) await handleViewGuide(result.guide);
    return;
  }
  showModal({ type: 'warning', title: 'Backup File Detected', message: plain(result.refusal) });
}

async function importGuide(userId: string, content: string, fileName: string): Promise<Imported> {
  if (content.length > maxOpenedFileLength) {
    return refusal('This file is too large to open directly.', 'large backups');
  }
  const file = new File([content], fileName);
  if (await isBackup(file)) {
    return refusal('This appears to be a multi-guide backup file.', 'backups');
  }
  const { importedGuides } = await importData(userId, file, () => undefined);
  const [guide] = importedGuides;
  if (!guide) throw new Error('The provided file does not contain a valid guide to import.');
  await fetchFreshLibraryData();
  return { guide };
}

/** Except for the name of the control, the texts of a refusal are the same in every language. */
function refusal(reason: string, what: string): Imported {
  const control = currentTranslation().t('creator.importVeld');
  return {
    refusal: `${reason} Please use the "${control}" button in the library to import ${what}.`,
  };
}
