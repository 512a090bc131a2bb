import type { TextKey, TextValues } from '#locales/translate';
import type { GuideStep } from '#model/guide/guide';
import { type Answer, ask } from '#page/ui/overlays/modals';
import { message } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';

/** Asks before something is deleted. The values, for both texts, are shown as plain text. */
export function confirmDeletion(
  title: TextKey,
  question: TextKey,
  ...values: TextValues
): Promise<Answer> {
  const { t } = currentTranslation();
  return ask({
    key: 'editor-deletion',
    type: 'warning',
    title: t(title, ...values),
    message: message(t, question, ...values),
    confirmText: t('modals.confirmDelete.confirmText'),
    isDestructive: true,
  });
}

/** Asks before one step is deleted, which it names. */
export function confirmStepDeletion({ title }: Pick<GuideStep, 'title'>): Promise<Answer> {
  return confirmDeletion(
    'modals.confirmDelete.stepTitle',
    'stepGuide.confirmDeleteStep',
    title || currentTranslation().t('stepGuide.stepTypes.embedded_guide'),
  );
}
