import type { FinishedRecording, RecordingMessage } from '#model/capture/records';
import { retryAction } from '#page/hub/jobs/actions';
import {
  addNotification,
  onNotificationRemoved,
  removeNotification,
} from '#page/hub/jobs/notifications';
import { setTopNotification } from '#page/hub/messages';
import { currentHub } from '#page/hub/store';
import { desktop } from '#page/outside/desktop';
import type { StoredRecording } from '#page/outside/recording-database';
import { fromMessage } from '#page/recorder/recording-message';
import { currentTranslation } from '#page/ui/text/translation';
import { runIntermediateRecordingGeneration } from '../captures/inserted-recording';
import { runGuideGeneration } from './guide-from-recording';
import { dropCopy, keepCopy, recoverCopies } from './safe-copies';

/** Subscribes to finished recordings for the lifetime of the page, whoever is signed in. */
export function receiveRecordings(): void {
  desktop.onProcessRecording(receive);
  desktop.onProcessIntermediateRecording(receive);
  recoverCopies(offerRecovered);
}

function receive(message: RecordingMessage): void {
  const recording = fromMessage(message);
  makeGuide(recording, keepCopy(recording));
}

function makeGuide(recording: FinishedRecording, copyId: string): void {
  const onSettled = () => void dropCopy(copyId);
  if (recording.insertAt)
    void runIntermediateRecordingGeneration(recording, recording.insertAt, onSettled);
  else void runGuideGeneration(recording, onSettled);
}

/** It does not start by itself: it may be what the program crashed on. */
function offerRecovered({ id, recording }: StoredRecording): void {
  const { t } = currentTranslation();
  const message = t('notifications.recoveredMessage');
  const entryId = addNotification(
    {
      status: 'error',
      title: t('notifications.recoveredTitle'),
      message: t('offline.keptMessage'),
      holdsOnlyCopy: true,
      action: retryAction(() => {
        stopWatchingEntry();
        removeNotification(entryId);
        if (currentHub().topNotification?.message === message) setTopNotification(undefined);
        makeGuide(recording, id);
      }),
    },
    recording.userId,
  );
  const stopWatchingEntry = onNotificationRemoved(entryId, () => void dropCopy(id));
  setTopNotification({ message, type: 'info', persistent: true });
}
