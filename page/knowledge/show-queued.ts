import { showModal } from '#page/ui/overlays/modals';
import { message } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';

/** Says that a change waits for the connection, so that nobody makes it a second time. */
export function showQueued(): void {
  const { t } = currentTranslation();
  showModal({
    key: 'queued',
    type: 'info',
    title: t('offline.queuedNotificationTitle'),
    message: message(t, 'offline.queuedChange'),
  });
}
