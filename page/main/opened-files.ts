import { handleImportVeldContent } from '#page/create/guide-file';
import { setError } from '#page/hub/messages';
import { changeHub, onHubChange } from '#page/hub/store';
import { desktop } from '#page/outside/desktop';
import { currentTranslation } from '#page/ui/text/translation';

/** Imports guide files that the OS opens with the program, as soon as the library shows. */
export function importOpenedFiles(): void {
  onHubChange(({ view, queuedFileForImport: path }) => {
    if (view !== 'library' || !path) return;
    changeHub({ queuedFileForImport: undefined });
    void open(path);
  });
  desktop.onOpenFile((path) => changeHub({ queuedFileForImport: path }));
}

async function open(path: string): Promise<void> {
  const content = await desktop.readFileContent(path).catch(() => null);
  const fileName = path.split(/[/\\]/).at(-1) || 'imported.veld';
  if (content !== null) return handleImportVeldContent(content, fileName);
  setError(currentTranslation().t('app.error.importFailed'), fileName);
}
