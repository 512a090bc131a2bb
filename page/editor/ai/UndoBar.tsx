import { useHub } from '#page/hub/store';
import { Button } from '#page/ui/controls/Button';
import { NoticeBar } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';
import { handleCloseUndoBar, handleUndoStyleChange } from './rewrite';
import { useIsRunning } from './state';

/** Offers to take back a translation or style change, but not while an answer to the guide's texts is being written. */
export function UndoBar() {
  const { t } = useTranslation();
  const task = useHub((hub) => hub.guideUndoState?.task);
  const isRunning = useIsRunning('style', 'translation');
  if (!task || isRunning) return null;
  return (
    <NoticeBar closeLabel={t('common.close')} onClose={handleCloseUndoBar}>
      {t(task === 'style' ? 'notifications.styleChanged' : 'export.translationCompleted')}
      <Button small icon="undo" onClick={handleUndoStyleChange}>
        {t('notifications.undo')}
      </Button>
    </NoticeBar>
  );
}
