let last = 0;

/**
 * An identifier made of a prefix and the time in milliseconds. No two share a time: records made in the same
 * millisecond would replace each other. Records made in one batch add an index to one identifier.
 */
export function timeId(prefix: string, now = Date.now()): string {
  last = Math.max(now, last + 1);
  return `${prefix}${last}`;
}
