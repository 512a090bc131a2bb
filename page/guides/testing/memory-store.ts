/**
 * An in-memory fake of the guide store: `vi.mock('./store', () =>
 * import('./testing/memory-store'))`.
 */
import { includesStepsOf } from '#model/capture/steps';
import type { Folder, Guide } from '#model/guide/guide';
import { listItemOf } from '#model/guide/library/list-item';
import { guideQueue } from '../queue';
import type * as store from '../store';

/**
 * Guides are kept by reference under their id, so `onDisk` and `getGuideById` hand back the very
 * object that was last saved.
 */
const guides = new Map<string, Guide>();
let queue = guideQueue();

export const disk = {
  /** Every operation awaits it. Replace it to simulate a slow or failing disk. */
  work: async (): Promise<void> => undefined,
  /** The picked files that each write reports as gone. */
  missing: [] as readonly string[],
};

/** Returns the stored guide. */
export function onDisk(id: string): Guide | undefined {
  return guides.get(id);
}

/**
 * Puts everything back between tests: a replaced `disk.work`, the reported missing files and the
 * queue. The given guides go straight into the map, past the queue and `disk.work`; of two with
 * the same id, the later one stays.
 */
export function emptyDisk(...saved: readonly Guide[]): void {
  disk.work = async () => undefined;
  disk.missing = [];
  queue = guideQueue();
  guides.clear();
  for (const guide of saved) guides.set(guide.id, guide);
}

export const addOrUpdateGuide: typeof store.addOrUpdateGuide = (guide) =>
  queue.one(guide.id, () => write(guide));

export const changeStoredGuide: typeof store.changeStoredGuide = (id, change) =>
  queue.one(id, async () => {
    // Read inside the queued work, so `change` gets the guide as stored when its turn comes, not
    // as it was at the call. With no such guide, the result is null and `change` is not called.
    const guide = guides.get(id);
    return guide ? write(change(guide)) : null;
  });

export const deleteGuide: typeof store.deleteGuide = (id) =>
  queue.one(id, async () => {
    await disk.work();
    guides.delete(id);
  });

export const getGuideById: typeof store.getGuideById = (id) =>
  queue.one(id, async () => {
    await disk.work();
    return guides.get(id) ?? null;
  });

/**
 * Does not queue by itself: both callers already run it inside `queue.one`. When `disk.work`
 * rejects, the map keeps the earlier guide and the caller gets the rejection.
 */
async function write(guide: Guide): Promise<store.SavedGuide> {
  await disk.work();
  guides.set(guide.id, guide);
  return { guide, missing: disk.missing };
}

export const getGuidesForUser: typeof store.getGuidesForUser = async (userId) => {
  await disk.work();
  // Taken after the wait and outside the queue, so the list shows what the map holds once
  // `disk.work` has ended.
  return [...guides.values()]
    .filter((guide) => guide.userId === userId)
    .map((guide) => listItemOf(guide));
};

/** The recordings whose video a guide has. */
export const usedMedia = new Set<string>();

/**
 * Either is enough: an id that a test put into `usedMedia`, or a stored guide with steps of that
 * recording.
 */
export const isRecordingStored: typeof store.isRecordingStored = async (id) =>
  usedMedia.has(id) || [...guides.values()].some(({ steps }) => includesStepsOf(id, steps));

export const getFoldersForUser = async (): Promise<Folder[]> => [];

export const deleteAllDataForUser: typeof store.deleteAllDataForUser = async (userId) => {
  await disk.work();
  // A Map may lose the visited entry during its iteration; the remaining ones are still reached.
  for (const guide of guides.values()) if (guide.userId === userId) guides.delete(guide.id);
};
