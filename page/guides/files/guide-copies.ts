import type { Guide } from '#model/guide/guide';
import { withoutDriveLink } from '#model/guide/library/drive-file';
import { timeId } from '#model/guide/time-id';
import { addOrUpdateGuide, changeStoredGuide } from '../store';

/** Returns a copy of an imported guide, owned by the importing account. */
export function createGuideCopy(
  guide: Guide,
  userId: string,
  { id = newGuideId(), time = Date.now() } = {},
): Guide {
  const date = new Date(time).toISOString();
  return { ...withoutDriveLink(guide), id, userId, createdAt: date, modifiedAt: date };
}

function newGuideId(): string {
  return `${timeId('guide_')}_${Math.random().toString(36).slice(2, 9)}`;
}

/**
 * Stores copies of guides that may embed each other. A guide gets its new id when it is first
 * referenced, which can be before it is imported.
 *
 * Backups hold the newest guide first. Each copy is a little older than the one before, so that the library, which
 * sorts by date, keeps that order.
 */
export function guideCopies(userId: string) {
  let time = Date.now();
  const newIds = new Map<string, string>();
  const importedIds = new Set<string>();
  /** Copies that link to guides that had not been imported yet. */
  const withForwardLinks = new Set<string>();

  const newIdOf = (old: string) => {
    const id = newIds.get(old) ?? newGuideId();
    newIds.set(old, id);
    return id;
  };

  return {
    async store(guide: Guide): Promise<Guide> {
      const id = importedIds.has(guide.id) ? newGuideId() : newIdOf(guide.id);
      const copy = createGuideCopy(relink(guide, newIdOf), userId, { id, time: time-- });
      const { guide: stored } = await addOrUpdateGuide(copy);
      importedIds.add(guide.id);
      if (
        guide.steps.some((step) => step.embeddedGuideId && !importedIds.has(step.embeddedGuideId))
      )
        withForwardLinks.add(stored.id);
      return stored;
    },

    /** Restores links to guides that were never imported: the originals may exist locally. */
    async end(): Promise<void> {
      const missing = [...newIds].filter(([old]) => !importedIds.has(old));
      if (!missing.length) return;
      const oldIds = new Map(missing.map(([old, id]) => [id, old]));
      for (const id of withForwardLinks)
        await changeStoredGuide(id, (guide) =>
          relink(guide, (target) => oldIds.get(target) ?? target),
        );
    },
  };
}

function relink(guide: Guide, idOf: (target: string) => string): Guide {
  const steps = guide.steps.map((step) =>
    step.embeddedGuideId ? { ...step, embeddedGuideId: idOf(step.embeddedGuideId) } : step,
  );
  return { ...guide, steps };
}
