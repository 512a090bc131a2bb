import { useHub } from '#page/hub/store';
import { Button } from '#page/ui/controls/Button';
import { NoticeBar } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';
import { handleCloseUndoBar, handleUndoStyleChange } from './rewrite';
import { useIsRunning } from './state';

/** Offers to take back a style change of the open guide, but not while an answer to its texts is being written. */
export function UndoBar() {
  const { t } = useTranslation();
  const hasCopy = useHub((hub) => hub.guideUndoState !== undefined);
  const isRunning = useIsRunning('style', 'translation');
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
