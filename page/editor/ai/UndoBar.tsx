import { Button } from '#page/ui/controls/Button';
import { NoticeBar } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';
import { handleCloseUndoBar, handleUndoStyleChange } from './rewrite';
import { useAi, useIsRunning } from './state';

/** Offers to take back a style change of the open guide, once it has ended. */
export function UndoBar() {
  const { t } = useTranslation();
  const hasCopy = useAi((ai) => ai.guideUndoState !== undefined);
  const isRunning = useIsRunning('style');
  if (!hasCopy || isRunning) return null;
  return (
    <NoticeBar closeLabel={t('common.close')} onClose={handleCloseUndoBar}>
      {t('notifications.styleChanged')}
      <Button small icon="undo" onClick={handleUndoStyleChange}>
        {t('notifications.undo')}
      </Button>
    </NoticeBar>
  );
}
