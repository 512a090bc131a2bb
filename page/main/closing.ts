import { releaseGuide } from '#page/guides/open-guide';
import { ask } from '#page/hub/dialogs';
import { desktop } from '#page/outside/desktop';
import { message } from '#page/ui/message';
import { currentTranslation } from '#page/ui/translation';

/** Asks before the window closes, whoever wanted it closed, and saves the open guide. */
export async function closeWindow(): Promise<void> {
  const { t } = currentTranslation();
  const answer = await ask({
    type: 'question',
    title: t('modals.confirmClose.title'),
    message: message(t, 'modals.confirmClose.message'),
    confirmText: t('common.yes'),
    cancelText: t('common.no'),
  });
  if (answer === 'confirmed' && (await releaseGuide('fold'))) desktop.forceWindowClose();
}
