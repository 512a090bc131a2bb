/** Recordings that exist only in a running job or in a notification, and are lost with it. */
import { message } from '#page/ui/message';
import { ask } from '#page/ui/modals';
import { currentTranslation } from '#page/ui/translation';
import { currentHub } from '../store';

/** Whether there is such a recording: of this user, or without an argument of any user. */
export function holdsOnlyCopy(userId?: string): boolean {
  const { jobs, notifications } = currentHub();
  return [...jobs, ...notifications].some(
    (holder) => holder.holdsOnlyCopy && (userId === undefined || holder.userId === userId),
  );
}

export async function confirmDiscardingRecordings(): Promise<boolean> {
  const { t } = currentTranslation();
  const answer = await ask({
    key: 'discard-recordings',
    type: 'warning',
    title: t('recorder.discardConfirmTitle'),
    message: message(t, 'notifications.clearRecordingMessage'),
    confirmText: t('recorder.discardConfirm'),
    isDestructive: true,
  });
  return answer === 'confirmed';
}

/** The recording waits for its user, but only as long as the program runs. */
export async function confirmSignOutWithRecordings(): Promise<boolean> {
  const { t } = currentTranslation();
  const answer = await ask({
    key: 'sign-out-with-recordings',
    type: 'warning',
    title: t('app.header.logout'),
    message: message(t, 'notifications.logoutRecordingMessage'),
    confirmText: t('app.header.logout'),
  });
  return answer === 'confirmed';
}
