import { lstat } from 'node:fs/promises';
import { join, parse } from 'node:path';
import { shell } from 'electron';
import { messageOf } from '#model/errors';
import { log } from './log';
import { putInPlace } from './part-file';

let last: Promise<unknown> = Promise.resolve();

/**
 * Gives a whole document its name; an older file of that name goes to the system's trash. Where that fails, as on a
 * network drive, or on Windows while a program has the older one open, the new one gets a number. Returns its path.
 */
export function takeName(partPath: string, path: string): Promise<string> {
  // In turn, so that two documents never choose the same free name.
  const taken = last.then(() => takeNameNow(partPath, path));
  last = taken.catch(() => {});
  return taken;
}

async function takeNameNow(partPath: string, path: string): Promise<string> {
  const older = await lstat(path).catch(() => undefined);
  // A folder is never moved away for a document: the system refuses to replace it.
  if (!older || older.isDirectory()) {
    await putInPlace(partPath, path);
    return path;
  }
  // Saved before the older one is touched: whatever fails from here on, both are whole.
  const numberedPath = await findNumberedPath(path);
  await putInPlace(partPath, numberedPath);
  try {
    await shell.trashItem(path);
  } catch (error) {
    log(`${path} was not moved to the trash: ${messageOf(error)}`);
  }
  if (await exists(path)) return numberedPath;
  return putInPlace(numberedPath, path).then(
    () => path,
    () => numberedPath,
  );
}

/** The first of "Guide (1).pdf", "Guide (2).pdf" and so on that is free. */
async function findNumberedPath(path: string): Promise<string> {
  const { dir, name, ext } = parse(path);
  // Most systems allow 255 bytes. When streaming, the decoder leaves out a letter that was cut in two.
  const start = new TextDecoder().decode(Buffer.from(name).subarray(0, 240), { stream: true });
  for (let number = 1; ; number++) {
    const numberedPath = join(dir, `${start} (${number})${ext}`);
    if (!(await exists(numberedPath))) return numberedPath;
  }
}

const exists = (path: string) =>
  lstat(path).then(
    () => true,
    () => false,
  );
