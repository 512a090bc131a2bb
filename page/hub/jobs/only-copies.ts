/** Recordings and exported videos that a running job or a notification holds, and that are lost if it is given up. */
import { ask, closeModalWithKey } from '#page/ui/overlays/modals';
import { message, plain } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import { changeHub, currentHub, onHubChange } from '../store';
import { findJob } from './display';
import type { AppNotification, RunningJob } from './state';

/** Gives up all recordings of the user that are held so, and cancels the jobs that work on them. */
export function discardRecordings(userId: string): void {
  const { jobs, notifications } = currentHub();
  const isDiscarded = (holder: RunningJob | AppNotification) =>
    holder.holdsOnlyCopy === true && holder.userId === userId;
  changeHub({ notifications: notifications.filter((entry) => !isDiscarded(entry)) });
  for (const job of jobs.filter(isDiscarded)) job.cancel();
}

/** Asks only if a recording or an exported video is lost with these entries. */
export async function confirmClearing(entries: readonly AppNotification[]): Promise<boolean> {
  const { t } = currentTranslation();
  const losses: string[] = [];
  const losesVideo = entries.some((entry) => entry.holdsUnsavedVideo);
  if (entries.some((entry) => entry.holdsOnlyCopy))
    losses.push(t('notifications.clearRecordingMessage'));
  if (losesVideo) losses.push(t('modals.confirmClose.videosUnsaved'));
  if (!losses.length) return true;
  const answer = await ask({
    key: 'clear-notifications',
    type: 'warning',
    title: t(losesVideo ? 'notifications.clearAll' : 'recorder.discardConfirmTitle'),
    message: plain(losses.join('\n\n')),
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
