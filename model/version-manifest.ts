/** The small JSON file that names the newest published version. */
export interface VersionManifest {
  /** major.minor.patch */
  readonly version: string;
  readonly downloadUrl: string;
  readonly notesUrl?: string;
}

const versionPattern = /^\d+\.\d+\.\d+$/;

/** Returns undefined for data of another shape. Release notes that are not on the web are dropped. */
export function parseVersionManifest(data: unknown): VersionManifest | undefined {
  if (typeof data !== 'object' || data === null) return undefined;
  const { version, downloadUrl, notesUrl } = data as Record<string, unknown>;
  if (typeof version !== 'string' || !versionPattern.test(version)) return undefined;
  if (!isWebUrl(downloadUrl)) return undefined;
  return isWebUrl(notesUrl) ? { version, downloadUrl, notesUrl } : { version, downloadUrl };
}

/** Compares the parts as numbers: 8.10.0 is newer than 8.9.0. */
export function isNewerVersion(candidate: string, running: string): boolean {
  const runningParts = partsOf(running);
  const differences = partsOf(candidate).map((part, index) => part - (runningParts[index] ?? 0));
  return (differences.find((difference) => difference !== 0) ?? 0) > 0;
}

function partsOf(version: string): number[] {
  return version.split('.').map((part) => Number.parseInt(part, 10));
}

function isWebUrl(value: unknown): value is string {
  return typeof value === 'string' && /^https?:\/\/\S+$/i.test(value);
}
