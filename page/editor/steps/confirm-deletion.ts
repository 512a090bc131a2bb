import type { TextKey, TextValues } from '#locales/translate';
import { type Answer, ask } from '#page/ui/overlays/modals';
import { message } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';

/** Asks before something is deleted. The values are shown as plain text. */
export function confirmDeletion(
  title: TextKey,
  question: TextKey,
  ...values: TextValues
): Promise<Answer> {
  const { t } = currentTranslation();
  return ask({
    key: 'editor-deletion',
    type: 'warning',
    title: t(title),
    message: message(t, question, ...values),
    confirmText: t('modals.confirmDelete.confirmText'),
    isDestructive: true,
  });
}
