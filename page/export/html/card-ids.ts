import type { OutlineStep } from '../outline';

/** For each step that has a card, what follows "step-" in the card's id. */
export type CardIds = ReadonlyMap<OutlineStep, string>;

/**
 * A card is named after its step. A guide may be embedded twice, or be a copy with the same step ids: an inner
 * card whose id is taken gets a suffix, so that links and the reading highlight find the right one.
 */
export function cardIdsOf(outline: readonly OutlineStep[]): CardIds {
  const ids = new Map(outline.map((entry) => [entry, entry.step.id]));
  const taken = new Set(ids.values());
  for (const entry of outline.flatMap(({ embedded }) => embedded?.steps ?? [])) {
    let id = entry.step.id;
    for (let copy = 2; taken.has(id); copy++) id = `${entry.step.id}-${copy}`;
    taken.add(id);
    ids.set(entry, id);
  }
  return ids;
}
