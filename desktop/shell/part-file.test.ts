/*
 * Replaces a small file in a fresh temporary folder while renames fail on demand. `save` writes a
 * part file and hands it to `putInPlace`; the shared `lock` decides whether the mocked `rename`
 * throws or does the real work. Delays are real, so a test lasts as long as the retries it
 * provokes.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { rename } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { partPathOf, putInPlace } from './part-file';

vi.mock('node:fs/promises', { spy: true });

let folder: string;
let path: string;
let lock: { code: string } | undefined;
beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'veldo-part-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  path = join(folder, 'guide.pdf');
  writeFileSync(path, 'old');
  lock = undefined;
  // The unmocked function: calling the mocked `rename` from its own implementation would recurse
  // without end.
  const { rename: renameFile } =
    await vi.importActual<typeof import('node:fs/promises')>('node:fs/promises');
  vi.mocked(rename).mockImplementation(async (from, to) => {
    if (lock) throw Object.assign(new Error(`${lock.code}: rename`), lock);
    await renameFile(from, to);
  });
});

function save(content: string): Promise<void> {
  const partPath = partPathOf(path);
  writeFileSync(partPath, content);
  return putInPlace(partPath, path);
}
/**
 * Contents instead of names, since the name of a part file is random.
 */
const files = () => readdirSync(folder).map((name) => readFileSync(join(folder, name), 'utf8'));

test.each(['EPERM', 'EACCES', 'EBUSY'])(
  '%s: a file that is locked for a moment is replaced',
  async (code) => {
    lock = { code };
    const saved = save('new');
    // Covers a few retries at 100 ms each and stays far below the limit of 2000 ms.
    await sleep(300);
    expect(files().toSorted()).toEqual(['new', 'old']);
    lock = undefined;
    await saved;
    expect(files()).toEqual(['new']);
  },
);

test('a file that has waited does not replace a later one', async () => {
  lock = { code: 'EPERM' };
  // This one fails at once and sleeps for 100 ms, while the lock ends after about 50. Without the
  // queue per path, `second` would be renamed first and then overwritten.
  const first = save('first');
  await sleep(50);
  lock = undefined;
  await Promise.all([first, save('second')]);
  expect(files()).toEqual(['second']);
});

test('a file that stays locked keeps its content, and the next save succeeds', async () => {
  lock = { code: 'EPERM' };
  await expect(save('new')).rejects.toThrow('may be open in another program');
  expect(files().toSorted()).toEqual(['new', 'old']);
  lock = undefined;
  await save('newer');
  expect(readFileSync(path, 'utf8')).toBe('newer');
});
