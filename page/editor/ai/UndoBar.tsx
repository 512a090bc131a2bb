import { useHub } from '#page/hub/store';
import { Button } from '#page/ui/controls/Button';
import { NoticeBar } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';
import { handleCloseUndoBar, handleUndoStyleChange } from './rewrite';
import { useIsRunning } from './state';

/** Offers to take back a style change of the open guide, once it has ended. */
export function UndoBar() {
  const { t } = useTranslation();
  const hasCopy = useHub((hub) => hub.guideUndoState !== undefined);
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
