import { handleImportVeldContent } from '#page/create/guide-file';
import { setError } from '#page/hub/messages';
import { changeHub, onHubChange } from '#page/hub/store';
import { desktop } from '#page/outside/desktop';
import { currentTranslation } from '#page/ui/translation';

/** Takes in guide files that the system opens with the program, each as soon as the list shows. */
export function takeOpenedFiles(): void {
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
