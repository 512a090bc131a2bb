import type { UserDocument } from '#model/account/user';
import { picturesOf } from '#model/guide/frames/pictures';
import type { Guide } from '#model/guide/guide';
import { isSvg, rasterizeSvg } from '#page/drawing/decode';
import { getSettings } from '#page/outside/cloud/accounts/user-documents';
import { addOrUpdateGuide, restoreFolder } from '../store';
import { createGuideCopy, guideCopies } from './guide-copies';
import { folderFromFile, guideFromFile, unknownStructure } from './guide-json';
import { hasBackupLines, isOldBackup } from './is-backup';
import { readJson, readJsonLines, type JsonWithMedia } from './json-reader';
import { GuideTooLargeError, withinLimits } from './import-limits';
import { convertLegacyVeld } from './legacy-file';

export interface ImportProgress {
  readonly imported: number;
  readonly total: number;
}

export interface ImportResult {
  /** The copy of a single guide as it was stored. */
  readonly importedGuides: readonly Guide[];
  readonly isBackup: boolean;
  /** How many guides and folders of a backup could not be read or stored. */
  readonly failed: number;
  /** The titles of the guides that were left out of a backup as too large. They count as failed too. */
  readonly tooLarge?: readonly string[];
}

type ProgressCallback = (progress: ImportProgress) => void;

/**
 * Imports a file's guides as copies owned by the account. Supports current and older backups,
 * single guides, and legacy line-based files (the only format that needs `readUser`).
 */
export async function importData(
  userId: string,
  file: File,
  onProgress: ProgressCallback,
  readUser: (uid: string) => Promise<UserDocument | undefined> = getSettings,
): Promise<ImportResult> {
  if (!file.size) throw new Error('File is empty.');
  if (await hasBackupLines(file)) return importBackup(userId, file, onProgress);

  const content = await readJson(file).catch(undefinedIfNoJson);
  if (content) return importContent(userId, content, onProgress);

  onProgress({ imported: 0, total: 1 });
  const user = await readUser(userId);
  if (!user) throw new Error('Could not retrieve user details for legacy import.');
  return importGuide(userId, await convertLegacyVeld(file, user), onProgress);
}

/** A RangeError (string too long) also means "not a guide", since media is already extracted. */
function undefinedIfNoJson(error: unknown): undefined {
  if (!(error instanceof SyntaxError || error instanceof RangeError)) throw error;
}

async function importGuide(
  userId: string,
  guide: Guide,
  onProgress: ProgressCallback,
): Promise<ImportResult> {
  onProgress({ imported: 0, total: 1 });
  const { guide: stored } = await addOrUpdateGuide(createGuideCopy(await checked(guide), userId));
  onProgress({ imported: 1, total: 1 });
  return { importedGuides: [stored], isBackup: false, failed: 0 };
}

async function importContent(
  userId: string,
  { value, media }: JsonWithMedia,
  onProgress: ProgressCallback,
): Promise<ImportResult> {
  const { guides, id, steps } = asRecord(value);
  if (!Array.isArray(guides)) {
    if (!id || !Array.isArray(steps)) throw new Error(unknownStructure);
    return importGuide(userId, await guideFromFile(value, media), onProgress);
  }
  if (!guides.length) throw new Error(unknownStructure);
  if (!isOldBackup(value))
    return importGuide(userId, await guideFromFile(guides[0], media), onProgress);

  const copies = guideCopies(userId);
  const total = guides.length;
  const tooLarge: string[] = [];
  onProgress({ imported: 0, total });
  try {
    for (const [i, guide] of guides.entries()) {
      try {
        await copies.store(await checked(await guideFromFile(guide, media)));
      } catch (error) {
        if (!(error instanceof GuideTooLargeError)) throw error;
        tooLarge.push(error.title);
      }
      onProgress({ imported: i + 1, total });
    }
  } finally {
    await copies.end();
  }
  const failed = tooLarge.length;
  return { importedGuides: [], isBackup: true, failed, ...(failed > 0 && { tooLarge }) };
}

/** Skips entries that cannot be read or stored. Throws if a non-empty backup imports nothing. */
async function importBackup(
  userId: string,
  file: File,
  onProgress: ProgressCallback,
): Promise<ImportResult> {
  const failures: unknown[] = [];
  const attempt = async <T>(work: () => T): Promise<Awaited<T> | undefined> => {
    try {
      return await work();
    } catch (error) {
      console.error('A part of the backup cannot be imported', error);
      failures.push(error);
      return undefined;
    }
  };

  const lines = readJsonLines(file);
  const first = await lines.next();
  if (first.done) throw new Error('File is empty.');
  const content = await attempt(() => first.value.end());
  const header = asRecord(content?.value);
  // An older backup with the newer file extension.
  if (content && Array.isArray(header.guides)) return importContent(userId, content, onProgress);
  const total = Number(header.guideCount) || 0;
  const folderIds = new Map<string, string>();
  for (const entry of Array.isArray(header.folders) ? header.folders : [])
    await attempt(async () => {
      const folder = await folderFromFile(entry);
      folderIds.set(folder.id, await restoreFolder({ ...folder, userId }));
    });
  onProgress({ imported: 0, total });

  const copies = guideCopies(userId);
  let [imported, guideLines] = [0, 0];
  try {
    for await (const line of lines) {
      guideLines++;
      await attempt(async () => {
        const { value, media } = line.end();
        const guide = await checked(await guideFromFile(value, media));
        const folderId = folderIds.get(guide.folderId ?? '') ?? guide.folderId;
        await copies.store({ ...guide, folderId });
        imported++;
      });
      if (total) onProgress({ imported, total });
    }
  } finally {
    await copies.end();
  }

  const hasGuides = total > 0 || guideLines > 0;
  const isEmptyBackup = header.guideCount === 0 && !failures.length;
  const importedNothing = hasGuides ? !imported : !folderIds.size && !isEmptyBackup;
  if (importedNothing) {
    const [cause] = failures;
    const isNoBackup = cause === undefined || cause instanceof SyntaxError;
    throw isNoBackup ? new Error(unknownStructure, { cause }) : cause;
  }
  const truncatedCount = Math.max(0, total - guideLines);
  const tooLarge = failures.flatMap((error) =>
    error instanceof GuideTooLargeError ? [error.title] : [],
  );
  const failed = failures.length + truncatedCount;
  return { importedGuides: [], isBackup: true, failed, ...(tooLarge.length > 0 && { tooLarge }) };
}

/**
 * Returns the guide, or rejects with a `GuideTooLargeError`. An SVG can take forever to draw, and freeze the page: it
 * then does so here, before the guide is in the library.
 */
async function checked(guide: Guide): Promise<Guide> {
  await withinLimits(guide);
  for (const svg of new Set(picturesOf(guide).filter(isSvg))) await rasterizeSvg(svg);
  return guide;
}

function asRecord(value: unknown): Readonly<Record<string, unknown>> {
  return typeof value === 'object' && value !== null ? { ...value } : {};
}
