import { showAlert } from '#page/ui/overlays/modals';
import { currentTranslation } from '#page/ui/text/translation';
import type { EditingArea } from '../editing-area';

/** Cuts for the context menu. The "cut" command would block the deletion in the cut handler. */
export function cutSelection(area: EditingArea): void {
  if (area.selection()?.collapsed) return;
  area.run('copy');
  area.run('delete');
}

/** Inserts the HTML of a paste or a drop, or else its plain text. */
export function insertTransfer(area: EditingArea, data: DataTransfer): void {
  const html = data.getData('text/html');
  if (html) area.insertCleanHtml(html);
  else area.insertText(data.getData('text/plain'));
}

/** Pastes without a paste event, for the context menu. */
export async function pasteFromClipboard(area: EditingArea): Promise<void> {
  try {
    const items = await navigator.clipboard.read();
    const withHtml = items.find((item) => item.types.includes('text/html'));
    if (withHtml) area.insertCleanHtml(await (await withHtml.getType('text/html')).text());
    else area.insertText(await navigator.clipboard.readText());
  } catch (error) {
    console.error('Failed to read clipboard contents:', error);
    const { t } = currentTranslation();
    if (area.isOpen) void showAlert(t('richTextEditor.alert.clipboardAccessDenied'));
  }
}
