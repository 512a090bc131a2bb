/**
 * A copy on disk of each recording that has no guide yet. While the program runs, a job or a notification holds the
 * recording itself; the copy is for the next start.
 */
import type { FinishedRecording } from '#model/capture/records';
import { waitForUser } from '#page/hub/jobs/owner';
import { holdsOnlyCopy } from '#page/hub/jobs/only-copies';
import { onHubChange } from '#page/hub/store';
import {
  readRecordings,
  removeRecording,
  type StoredRecording,
  writeRecording,
} from '#page/outside/recording-database';
import { currentSession } from '#page/session/session';

interface Held {
  readonly userId: string;
  readonly isOnDisk: boolean;
}

/** The recordings that are held now. */
const held = new Map<string, Held>();
/** Every recording that this run has held. All others on disk are from an earlier one. */
const known = new Set<string>();

/** Whether the end of the program would lose a recording: of this user, or without an argument of any user. */
export function wouldLoseRecording(userId?: string): boolean {
  if (!holdsOnlyCopy(userId)) return false;
  const copies = [...held.values()].filter((one) => userId === undefined || one.userId === userId);
  return copies.length === 0 || copies.some(({ isOnDisk }) => !isOnDisk);
}

/** Returns the id of the copy. Never fails: without a copy, the recording is as safe as the program. */
export function keepCopy(recording: FinishedRecording): string {
  const id = crypto.randomUUID();
  const { userId } = recording;
  known.add(id);
  held.set(id, { userId, isOnDisk: false });
  writeRecording({ id, recording }).then(
    () => held.has(id) && held.set(id, { userId, isOnDisk: true }),
    (cause: unknown) => console.error('The recording has no copy on disk', cause),
  );
  return id;
}

export async function dropCopy(id: string): Promise<void> {
  held.delete(id);
  await removeRecording(id).catch((cause: unknown) =>
    console.error('A recording that is no longer needed stays on disk', cause),
  );
}

/** Calls back for each recording that an earlier run has left, once its user's library shows. */
export function recoverCopies(onFound: (found: StoredRecording) => void): void {
  onHubChange((hub, before) => {
    if (!hub.isDataLoadedForCurrentUser || before.isDataLoadedForCurrentUser) return;
    findCopies(onFound).catch((cause: unknown) =>
      console.error('Recordings could not be recovered', cause),
    );
  });
}

async function findCopies(onFound: (found: StoredRecording) => void): Promise<void> {
  const userId = currentSession().user?.uid;
  if (!userId) return;
  await waitForUser(userId);
  for (const found of await readRecordings()) {
    if (found.recording.userId !== userId || known.has(found.id)) continue;
    known.add(found.id);
    held.set(found.id, { userId, isOnDisk: true });
    onFound(found);
  }
}
