import { randomUUID } from 'node:crypto';
import { rename } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';

/** The codes of a rename on Windows while a program has the older file open, or a virus scanner the new one. */
const lockCodes: ReadonlySet<unknown> = new Set(['EPERM', 'EACCES', 'EBUSY']);
const lockTimeoutMs = 2000;
const retryDelayMs = 100;

/** The last `putInPlace` for each path, while it runs. It never rejects. */
const running = new Map<string, Promise<void>>();

/**
 * Names a new file beside the one that it will replace. Call `putInPlace` when it is whole, so that neither a full disk
 * nor a crash costs the older one.
 */
export function partPathOf(path: string): string {
  // Short, since the file's own name may be as long as the system allows.
  return join(dirname(path), `veldo-${randomUUID().slice(0, 8)}.part`);
}

/** Gives a whole file its name. While one of the two files is locked, it tries again for two seconds. */
export async function putInPlace(partPath: string, path: string): Promise<void> {
  // In turn: an older file that has waited must not replace a newer one.
  const result = (running.get(path) ?? Promise.resolve()).then(() =>
    renameUnlocked(partPath, path),
  );
  const end = result.catch(() => {});
  running.set(path, end);
  await end;
  if (running.get(path) === end) running.delete(path);
  return result;
}

async function renameUnlocked(partPath: string, path: string): Promise<void> {
  const deadline = performance.now() + lockTimeoutMs;
  for (;;) {
    try {
      return await rename(partPath, path);
    } catch (cause) {
      const code = cause instanceof Error && 'code' in cause && cause.code;
      if (!lockCodes.has(code)) throw cause;
      if (performance.now() > deadline) {
        const reason = `The file may be open in another program, or write-protected (${code}).`;
        throw new Error(reason, { cause });
      }
    }
    await sleep(retryDelayMs);
  }
}
