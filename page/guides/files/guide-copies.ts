import type { Guide } from '#model/guide/guide';
import { timeId } from '#model/guide/time-id';
import { addOrUpdateGuide, changeGuide } from '../store';

/** A copy of a guide that came from elsewhere, for the account that imports it. */
export function createGuideCopy(guide: Guide, userId: string, id = newGuideId()): Guide {
  const { driveFileId: _file, driveVideoFileId: _video, lastSynced: _synced, ...rest } = guide;
  const now = new Date().toISOString();
  return { ...rest, id, userId, createdAt: now, modifiedAt: now };
}

function newGuideId(): string {
  return `${timeId('guide_')}_${Math.random().toString(36).slice(2, 9)}`;
}

/**
 * Stores copies of guides that embed each other. A guide can be mentioned before it comes: it has its new id from
 * then on.
 */
export function guideCopies(userId: string) {
  const newIds = new Map<string, string>();
  const arrived = new Set<string>();
  /** The copies with links to guides that had not come yet. */
  const waiting = new Set<string>();

  const newIdOf = (old: string) => {
    const id = newIds.get(old) ?? newGuideId();
    newIds.set(old, id);
    return id;
  };

  return {
    async store(guide: Guide): Promise<Guide> {
      const id = arrived.has(guide.id) ? newGuideId() : newIdOf(guide.id);
      const copy = createGuideCopy(relink(guide, newIdOf), userId, id);
      const { guide: stored } = await addOrUpdateGuide(copy);
      arrived.add(guide.id);
      if (guide.steps.some((step) => step.embeddedGuideId && !arrived.has(step.embeddedGuideId)))
        waiting.add(stored.id);
      return stored;
    },

    /** Links to guides that never came get their old target back: it may be on this machine. */
    async end(): Promise<void> {
      const missing = [...newIds].filter(([old]) => !arrived.has(old));
      if (!missing.length) return;
      const oldIds = new Map(missing.map(([old, id]) => [id, old]));
      for (const id of waiting)
        await changeGuide(id, (guide) => relink(guide, (target) => oldIds.get(target) ?? target));
    },
  };
}

function relink(guide: Guide, idOf: (target: string) => string): Guide {
  const steps = guide.steps.map((step) =>
    step.embeddedGuideId ? { ...step, embeddedGuideId: idOf(step.embeddedGuideId) } : step,
  );
  return { ...guide, steps };
}
