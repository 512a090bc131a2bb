import { Button, IconButton } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';
import { handleCloseUndoBar, handleUndoStyleChange } from './rewrite';
import { useIsRunning } from './state';

/** Offers to take back a style change, once it has ended. Render it while an undo copy is held. */
export function UndoBar() {
  const { t } = useTranslation();
  if (useIsRunning('style')) return null;
  return (
    <div
      role="status"
      className="notice tone-success animate-fade-in-down pointer-events-auto items-center py-1.5 pr-2 shadow-md"
    >
      <Icon name="check_circle" />
      {t('notifications.styleChanged')}
      <Button small icon="undo" onClick={handleUndoStyleChange}>
        {t('notifications.undo')}
      </Button>
      <IconButton small icon="close" title={t('common.close')} onClick={handleCloseUndoBar} />
    </div>
  );
}
