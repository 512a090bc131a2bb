/** Reads records that other people write. The access rules check types, but not inside lists, nor in older records. */
import type { Change } from './account/fields';
import { isPlainObject, membersOf } from './json';

/**
 * Returns a stored record without the members whose type differs from the sample's, at any depth. `null` is
 * dropped as well. A list keeps the entries that match the sample's first one. Members that the sample lacks stay.
 * Inner objects can lack members too: merge them with defaults.
 */
export function likeSample<Record extends object>(
  stored: unknown,
  sample: Change<NoInfer<Record>>,
): Partial<Record> {
  const expected = membersOf(sample);
  const members = Object.entries(membersOf(stored)).flatMap(([name, value]) => {
    if (!Object.hasOwn(expected, name)) return [[name, value] as const];
    const read = valueLike(value, expected[name]);
    return read === undefined ? [] : [[name, read] as const];
  });
  return Object.fromEntries(members) as Partial<Record>;
}

function valueLike(value: unknown, sample: unknown): unknown {
  if (Array.isArray(sample)) {
    if (!Array.isArray(value)) return undefined;
    return value.filter((entry) => valueLike(entry, sample[0]) !== undefined);
  }
  if (isPlainObject(sample)) return isPlainObject(value) ? likeSample(value, sample) : undefined;
  if (typeof value !== typeof sample) return undefined;
  // Firestore stores NaN and Infinity too.
  if (typeof value === 'number' && !Number.isFinite(value)) return undefined;
  return value;
}

/** The text to show for a member: `unreadable` if it holds something else, undefined if it holds nothing. */
export function shownText(value: unknown, unreadable: string): string | undefined {
  if (value === null || value === undefined) return undefined;
  return typeof value === 'string' ? value : unreadable;
}
