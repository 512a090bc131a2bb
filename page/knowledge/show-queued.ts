import { isQueued } from '#page/session/settings';
import { showModal } from '#page/ui/overlays/modals';
import { message } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';

/**
 * Waits for a cloud write and reports how it ends: one that waits for the connection at once, a failure whenever it
 * comes. Resolves to whether it is done or will be.
 */
export async function reportWrite(
  write: Promise<unknown>,
  showFailure: (cause: unknown) => void,
): Promise<boolean> {
  write.catch(showFailure);
  try {
    if (await isQueued(write)) showQueued();
    return true;
  } catch {
    return false;
  }
}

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
