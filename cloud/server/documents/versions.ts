/** Versions of documents: microseconds since 1970. */

/** "2026-01-02T03:04:05.123456Z" */
export function toTimestamp(version: number): string {
  const seconds = new Date(Math.floor(version / 1000)).toISOString().slice(0, 19);
  return `${seconds}.${String(version % 1_000_000).padStart(6, '0')}Z`;
}

export function toVersion(timestamp: string): number {
  const [seconds = '', fraction = ''] = timestamp.replace(/Z$/, '').split('.');
  return Date.parse(`${seconds}Z`) * 1000 + Number(fraction.padEnd(6, '0').slice(0, 6));
}

/** Encodes a version as a resume or stream token. */
export function toToken(version: number): string {
  return Buffer.from(String(version)).toString('base64');
}
