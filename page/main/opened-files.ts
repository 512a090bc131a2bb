import { handleImportVeldContent } from '#page/create/guide-file';
import { setError } from '#page/hub/messages';
import { changeHub, onHubChange } from '#page/hub/store';
import { desktop } from '#page/outside/desktop';
import { currentSession, onSessionChange } from '#page/session/session';
import { currentTranslation } from '#page/ui/text/translation';

/**
 * Imports guide files that the OS opens with the program, as soon as the library shows. A file that waits for a user
 * who leaves is dropped; one opened while nobody is signed in waits for the next user.
 */
export function importOpenedFiles(): void {
  onHubChange(({ view, queuedFileForImport: path }) => {
    if (view !== 'library' || !path) return;
    changeHub({ queuedFileForImport: undefined, isImportingOpenedFile: true });
    void open(path).finally(() => changeHub({ isImportingOpenedFile: false }));
  });
  onSessionChange(({ user }, before) => {
    if (before.user && before.user.uid !== user?.uid) changeHub({ queuedFileForImport: undefined });
  });
  desktop.onOpenFile((path) => changeHub({ queuedFileForImport: path }));
}

async function open(path: string): Promise<void> {
  const userId = currentSession().user?.uid;
  const content = await desktop.readFileContent(path).catch(() => null);
  if (currentSession().user?.uid !== userId) return;
  const fileName = path.split(/[/\\]/).at(-1) || 'imported.veld';
  if (content !== null) return handleImportVeldContent(content, fileName);
  setError(currentTranslation().t('app.error.importFailed'), fileName);
}
