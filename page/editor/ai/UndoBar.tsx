import { Button } from '#page/ui/controls/Button';
import { NoticeBar } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';
import { handleCloseUndoBar, handleUndoStyleChange } from './rewrite';
import { useAi, useIsRunning } from './state';

/** Whether a style change of the open guide has ended, and can still be taken back. */
export function useIsUndoOffered(): boolean {
  const hasCopy = useAi((ai) => ai.guideUndoState !== undefined);
  const isRunning = useIsRunning('style');
  return hasCopy && !isRunning;
}

/** Offers to take back a style change. */
export function UndoBar() {
  const { t } = useTranslation();
  if (!useIsUndoOffered()) return null;
  return (
    <NoticeBar closeLabel={t('common.close')} onClose={handleCloseUndoBar}>
      {t('notifications.styleChanged')}
      <Button small icon="undo" onClick={handleUndoStyleChange}>
        {t('notifications.undo')}
      </Button>
    </NoticeBar>
  );
}
