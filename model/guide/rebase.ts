import { isPlainObject } from '../json';
import type { Guide, GuideStep } from './guide';

/**
 * Applies the difference between `from` and `to` to `onto`, a later state of `from`. Where both changed the same
 * value, `onto` wins. This takes back a change that could not be saved or that the user undoes, or brings in what the
 * store made of a guide, without losing what the user did in the meantime.
 */
export function rebaseGuide(from: Guide, to: Guide, onto: Guide): Guide {
  if (onto === from) return to;
  return {
    ...mergeRecords(from, to, onto),
    steps: mergeLists(from.steps, to.steps, onto.steps, (step: GuideStep) => step.id),
    tags: mergeLists(from.tags, to.tags, onto.tags, (tag) => tag),
    // Steps point into these two lists, so they keep their length.
    frames: mergeByIndex(from.frames, to.frames, onto.frames),
    renderedFrames: mergeByIndex(from.renderedFrames, to.renderedFrames, onto.renderedFrames),
  };
}

function merge<T>(from: T, to: T, onto: T): T {
  if (from === to) return onto;
  if (from === onto) return to;
  return isPlainObject(from) && isPlainObject(to) && isPlainObject(onto)
    ? mergeRecords(from, to, onto)
    : onto;
}

function mergeRecords<T extends object>(from: T, to: T, onto: T): T {
  const merged = { ...onto };
  for (const key of Object.keys({ ...from, ...to }) as (keyof T)[]) {
    if (from[key] !== to[key]) merged[key] = merge(from[key], to[key], onto[key]);
  }
  return merged;
}

function mergeByIndex<T>(from: readonly T[], to: readonly T[], onto: readonly T[]): readonly T[] {
  if (from === to) return onto;
  return onto.map((item, index) => merge(from[index] ?? item, to[index] ?? item, item));
}

/** Merges lists whose items have an identity: items are removed, changed and inserted one by one. */
function mergeLists<T>(
  from: readonly T[],
  to: readonly T[],
  onto: readonly T[],
  keyOf: (item: T) => string,
): readonly T[] {
  if (from === to || from === onto) return merge(from, to, onto);
  const byKey = (list: readonly T[]) => new Map(list.map((item) => [keyOf(item), item]));
  const [before, after, present] = [byKey(from), byKey(to), byKey(onto)];
  const merged = reorder(from, to, onto, keyOf).flatMap((item) => {
    const [old, changed] = [before.get(keyOf(item)), after.get(keyOf(item))];
    if (old === undefined) return [item];
    return changed === undefined ? [] : [merge(old, changed, item)];
  });
  for (const [index, item] of to.entries()) {
    if (!before.has(keyOf(item)) && !present.has(keyOf(item))) merged.splice(index, 0, item);
  }
  return merged;
}

/** Gives the items that are in all three lists the order of `to`, unless `onto` has reordered them too. */
function reorder<T>(
  from: readonly T[],
  to: readonly T[],
  onto: readonly T[],
  keyOf: (item: T) => string,
): readonly T[] {
  const keySets = [from, to, onto].map((list) => new Set(list.map(keyOf)));
  const isShared = (item: T) => keySets.every((keys) => keys.has(keyOf(item)));
  const orderOf = (list: readonly T[]) => list.filter(isShared).map(keyOf);
  const original = orderOf(from);
  if (orderOf(onto).some((key, index) => key !== original[index])) return onto;
  const wanted = orderOf(to);
  const sorted = onto
    .filter(isShared)
    .toSorted((one, other) => wanted.indexOf(keyOf(one)) - wanted.indexOf(keyOf(other)));
  return onto.map((item) => (isShared(item) ? (sorted.shift() ?? item) : item));
}
