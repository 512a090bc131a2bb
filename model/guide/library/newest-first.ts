/** A stable sort. Items without a valid time compare equal to all others. */
export function newestFirst<T>(items: readonly T[], timeOf: (item: T) => string): T[] {
  const timed = items.map((item) => ({ item, time: Date.parse(timeOf(item)) }));
  return timed.toSorted((a, b) => b.time - a.time || 0).map(({ item }) => item);
}
