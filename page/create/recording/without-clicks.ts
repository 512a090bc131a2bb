/*
 * Tells the user that a recording has no clicks, and keeps its video within reach. The video is
 * put into a notification at once, while the error waits until the user is present. The
 * notification counts as the only copy until a download has completed.
 */
import type { FinishedRecording } from '#model/capture/records';
import { addNotification, pulseBell, updateNotification } from '#page/hub/jobs/notifications';
import { setError } from '#page/hub/messages';
import { currentTranslation } from '#page/ui/translation';
import { downloadVideo } from '../course/attempts';
import { waitForUser } from '../course/owner';

/** Without pictures there is nothing to make steps of. The video, if there is one, is offered under the bell. */
export async function reportWithoutClicks({ result, userId }: FinishedRecording): Promise<void> {
  const { t } = currentTranslation();
  const { file } = result;
  // Comes before the wait, so that the video is held even if its user stays away for long.
  if (file) offerVideo(file, userId);
  await waitForUser(userId);
  if (!file) return setError(t('notifications.errorTitleGeneric'), t('app.error.emptyRecording'));
  setError(t('notifications.noClicksTitle'), t('notifications.noClicksMessage'));
  pulseBell();
}

function offerVideo(video: File, userId: string): void {
  const title = currentTranslation().t('notifications.noClicksTitle');
  const action = { kind: 'download', run: save } as const;
  // The id is set before the action can run, so save may refer to it.
  const id = addNotification({ title, action, holdsOnlyCopy: true }, userId);
  async function save(): Promise<void> {
    const { state } = await downloadVideo(video);
    // After any other outcome the notification stays as it is, and the video can be saved again.
    if (state === 'completed') updateNotification(id, { holdsOnlyCopy: false, read: true });
  }
}
