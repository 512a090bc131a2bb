/** Recordings that are held by a running job or a notification, and lost if the user gives it up. */
import { ask, closeModalWithKey } from '#page/ui/overlays/modals';
import { message } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import { changeHub, currentHub, onHubChange } from '../store';
import { findJob } from './display';
import type { AppNotification, RunningJob } from './state';

/** Gives up all such recordings of the user, and cancels the jobs that work on them. */
export function discardRecordings(userId: string): void {
  const { jobs, notifications } = currentHub();
  const isDiscarded = (holder: RunningJob | AppNotification) =>
    holder.holdsOnlyCopy === true && holder.userId === userId;
  changeHub({ notifications: notifications.filter((entry) => !isDiscarded(entry)) });
  for (const job of jobs.filter(isDiscarded)) job.cancel();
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

/** Asks only if the job holds such a recording. The question is withdrawn when the job ends by itself. */
export async function confirmCancellingJob(job: RunningJob): Promise<boolean> {
  if (!job.holdsOnlyCopy) return true;
  const { t } = currentTranslation();
  const key = `cancel-${job.id}`;
  const unsubscribe = onHubChange(() => {
    if (!findJob(job.id)) closeModalWithKey(key);
  });
  const answer = await ask({
    key,
    type: 'warning',
    title: t('recorder.discardConfirmTitle'),
    message: message(t, 'notifications.cancelRecordingMessage'),
    confirmText: t('recorder.discardConfirm'),
    cancelText: t('recorder.deny'),
    isDestructive: true,
  });
  unsubscribe();
  return answer === 'confirmed';
}
