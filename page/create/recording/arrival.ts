/**
 * How recordings reach the main page: a finished one by its id, and what a dead page has left from the disk. Each stays
 * on disk until its guide is stored or the user gives it up. Its guide then has the video.
 */
import type { FinishedRecording } from '#model/capture/records';
import { isRecordingStored } from '#page/guides/store';
import { retryAction } from '#page/hub/jobs/actions';
import {
  addNotification,
  onNotificationRemoved,
  removeNotification,
} from '#page/hub/jobs/notifications';
import { waitForUser } from '#page/hub/jobs/owner';
import { setError, setTopNotification } from '#page/hub/messages';
import { currentHub, onHubChange } from '#page/hub/store';
import { desktop } from '#page/outside/desktop';
import {
  openRecording,
  recordingsOf,
  releaseRecording,
  removeRecording,
  waitForEnd,
} from '#page/outside/recordings/recordings';
import { currentSession } from '#page/session/session';
import { currentTranslation } from '#page/ui/text/translation';
import { runIntermediateRecordingGeneration } from '../captures/inserted-recording';
import { runGuideGeneration } from './guide-from-recording';
import type { StoredSource } from './stored-source';

/** The recordings that this page has opened, or will open once they have ended. */
const known = new Set<string>();
/** Those whose id the recording window has sent. */
const finished = new Set<string>();
/** Accepts the offer of a recording that was found on disk. */
const offers = new Map<string, () => void>();

/** Subscribes to recordings for the lifetime of the page, whoever is signed in. */
export function receiveRecordings(): void {
  desktop.onProcessRecording((id) => void receive(id));
  desktop.onRecordingLost(() => void findLeft());
  onHubChange((hub, before) => {
    if (hub.isDataLoadedForCurrentUser && !before.isDataLoadedForCurrentUser) void findLeft();
  });
}

/** The recording may have been found on disk before, while it was running or just now. */
async function receive(id: string): Promise<void> {
  if (finished.has(id)) return;
  finished.add(id);
  offers.get(id)?.();
  if (!known.has(id)) await open(id);
}

async function open(id: string): Promise<void> {
  known.add(id);
  const recording = await read(id);
  if (!recording) return;
  if (finished.has(id)) makeGuide(id, recording);
  else offer(id, recording);
}

async function read(id: string): Promise<FinishedRecording | undefined> {
  try {
    // The program may have died between storing the guide and removing the recording.
    if (!finished.has(id) && (await isRecordingStored(id)))
      return void (await releaseRecording(id));
    return await openRecording(id);
  } catch (cause) {
    known.delete(id);
    finished.delete(id);
    setError(currentTranslation().t('notifications.errorTitleGeneric'), cause);
    return undefined;
  }
}

function makeGuide(id: string, recording: FinishedRecording): void {
  const source: StoredSource = {
    reopen: () => openRecording(id),
    onSettled: (end) => void remove(id, end === 'stored' ? releaseRecording : removeRecording),
  };
  if (recording.insertAt)
    void runIntermediateRecordingGeneration(recording, recording.insertAt, source);
  else void runGuideGeneration(recording, source);
}

async function remove(id: string, work = removeRecording): Promise<void> {
  await work(id).catch((cause: unknown) =>
    console.error('A recording that is no longer needed stays on disk', cause),
  );
}

/** Offers the user's recordings that no page works on, each as soon as the page that makes it has ended. */
async function findLeft(): Promise<void> {
  const userId = currentSession().user?.uid;
  if (!userId) return;
  try {
    await waitForUser(userId);
    for (const id of await recordingsOf(userId)) {
      if (known.has(id)) continue;
      known.add(id);
      void waitForEnd(id).then(() => open(id));
    }
  } catch (cause) {
    console.error('Recordings could not be recovered', cause);
  }
}

/** It does not start by itself: it may be what the program crashed on. */
function offer(id: string, recording: FinishedRecording): void {
  const { file, clickFrames } = recording.result;
  if (!file && !clickFrames.length) return void remove(id);
  const { t } = currentTranslation();
  const message = t('notifications.recoveredMessage');
  const accept = () => {
    offers.delete(id);
    stopWatchingEntry();
    removeNotification(entryId);
    if (currentHub().topNotification?.message === message) setTopNotification(undefined);
    makeGuide(id, recording);
  };
  offers.set(id, accept);
  const entryId = addNotification(
    {
      status: 'error',
      title: t('notifications.recoveredTitle'),
      message: t('offline.keptMessage'),
      holdsOnlyCopy: true,
      action: retryAction(accept),
    },
    recording.userId,
  );
  const stopWatchingEntry = onNotificationRemoved(entryId, () => {
    offers.delete(id);
    void remove(id);
  });
  setTopNotification({ message, type: 'info', persistent: true });
}
