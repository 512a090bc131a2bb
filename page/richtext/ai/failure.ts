import { showAlert } from '#page/ui/overlays/modals';
import { reasonOf } from '#page/ui/text/network-failure';
import { currentTranslation } from '#page/ui/text/translation';

export function alertAiFailure(logLine: string, error: unknown): void {
  console.error(`[RichTextEditor] ${logLine}`, error);
  showAlert(reasonOf(error) || currentTranslation().t('richTextEditor.alert.aiRequestFailed'));
}
