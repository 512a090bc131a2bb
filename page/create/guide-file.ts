import { importData } from '#page/guides/files/import';
import { isBackup } from '#page/guides/files/is-backup';
import { fetchFreshLibraryData } from '#page/guides/library';
import { handleViewGuide } from '#page/guides/open-guide';
import { showModal } from '#page/ui/modals';
import { setError, setTopNotification } from '#page/hub/messages';
import { currentSession } from '#page/session/session';
import { plain } from '#page/ui/message';
import { currentTranslation } from '#page/ui/translation';

const longest = 50 * 1024 * 1024;

/** Stores the guide of a file that was opened with the program, and shows it. Backups come in through the list. */
export async function handleImportVeldContent(content: string, fileName: string): Promise<void> {
  const { user } = currentSession();
  if (!user) return;
  const { t } = currentTranslation();
  setTopNotification({
    message: t('notifications.importingTitle', fileName),
    type: 'processing',
    persistent: true,
  });
  try {
    if (content.length > longest)
      return refuse('This file is too large to open directly.', 'large backups');
    const file = new File([content], fileName);
    if (await isBackup(file))
      return refuse('This appears to be a multi-guide backup file.', 'backups');
    const { importedGuides } = await importData(user.uid, file, () => undefined);
    const [guide] = importedGuides;
    if (!guide) throw new Error('The provided file does not contain a valid guide to import.');
    await fetchFreshLibraryData();
    if (currentSession().user?.uid !== user.uid) return setTopNotification(undefined);
    setTopNotification({ message: t('notifications.importCompletedTitle'), type: 'success' });
    await handleViewGuide(guide);
  } catch (cause) {
    console.error("Error during 'Open With' import:", cause);
    setTopNotification(undefined);
    setError(t('app.error.importFailed'), cause);
  }
}

/** These words are the same in every language. */
function refuse(reason: string, what: string): void {
  setTopNotification(undefined);
  showModal({
    type: 'warning',
    title: 'Backup File Detected',
    message: plain(
      `${reason} Please use the "Import .veld" button in the library to import ${what}.`,
    ),
  });
}
