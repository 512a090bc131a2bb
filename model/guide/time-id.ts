let last = 0;

/**
 * Returns the prefix plus a strictly increasing millisecond timestamp, so that records created in
 * the same millisecond do not overwrite each other. For a batch, append an index to one id.
 */
export function timeId(prefix: string, now = Date.now()): string {
  last = Math.max(now, last + 1);
  return `${prefix}${last}`;
}
