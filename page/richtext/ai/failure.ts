import { messageOf } from '#model/errors';
import { showAlert } from '#page/ui/overlays/modals';
import { currentTranslation } from '#page/ui/text/translation';

export function alertAiFailure(logLine: string, error: unknown): void {
  console.error(`[RichTextEditor] ${logLine}`, error);
  showAlert(messageOf(error) || currentTranslation().t('richTextEditor.alert.aiRequestFailed'));
}
