/**
 * Writes a byte count in the largest unit that it fills, in steps of 1024.
 */
const UNITS = ['Bytes', 'KB', 'MB', 'GB', 'TB', 'PB', 'EB', 'ZB', 'YB'];
const STEP = 1024;

/** 1536 gives "1.5 KB", in every locale. */
export function formatBytes(bytes: number, decimals = 2): string {
  // Below 1 the logarithm is negative, which would index before the first unit.
  if (bytes < 1) return '0 Bytes';
  const power = Math.min(Math.floor(Math.log2(bytes) / Math.log2(STEP)), UNITS.length - 1);
  // `Number` drops trailing zeros: 1048576 gives "1 MB", not "1.00 MB".
  const amount = Number((bytes / STEP ** power).toFixed(Math.max(0, decimals)));
  return `${amount} ${UNITS[power]}`;
}
