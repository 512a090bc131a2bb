/*
 * Saves guides with large videos in a page, downloads them as one backup file and imports that
 * file for a second user. While each of the three steps runs, Node samples the memory of the
 * renderer and browser processes. Times are set against a plain copy of the backup file, memory
 * growth against its size, and at the end both users' guides must match.
 */
import { execFileSync } from 'node:child_process';
import { copyFileSync, mkdtempSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openScript } from '../../e2e/support/script-page';
import { timeOf } from '../support/bare-work';
import { report } from '../support/report';

/**
 * The same unit that memoryOf returns, so that growth and file size can be compared.
 */
const megabyte = 2 ** 20;

/** Backs up and restores four guides of two videos of 300 MB each, and watches the memory of Chromium. */
export default async function backup(): Promise<void> {
  // Holds the videos, the browser profile and the copied backup, so that removing it clears them
  // all.
  const folder = mkdtempSync(join(tmpdir(), 'veldo-bench-'));
  const file = join(folder, 'all.veldb');
  const videos = ['a.webm', 'b.webm'].map((name) => join(folder, name));
  for (const video of videos)
    execFileSync('dd', ['if=/dev/urandom', `of=${video}`, 'bs=1M', 'count=300', 'status=none']);
  const { page, choose, processes, close } = await openScript(
    'page/guides/testing/travel.ts',
    join(folder, 'profile'),
  );

  /** Evaluates a call in the page, and returns its duration and Chromium's memory growth. */
  const measure = async (name: string, call: string) => {
    // The processes are listed once, before the call, so one that starts during the call is not
    // part of the figures.
    const running = await processes();
    const sizes = ['renderer', 'browser'].map((kind) => {
      const ids = running.filter(({ type }) => type === kind).map(({ id }) => id);
      const before = memoryOf(ids);
      return { kind, ids, before, peak: before };
    });
    // Runs in Node while the page works, so a busy page does not hold up the sampling. The peak is
    // the highest value seen at these moments.
    const timer = setInterval(() => {
      for (const size of sizes) size.peak = Math.max(size.peak, memoryOf(size.ids));
    }, 100);
    const took = await timeOf(() => page.evaluate(call));
    clearInterval(timer);
    return { name, took, sizes };
  };

  await choose(videos);
  const save = await measure('save', 'script.saveGuides(4)');
  // The wait is set up before the call that causes the download, or the event could pass
  // unnoticed. A timeout of 0 turns off Playwright's usual limit, which a large backup could
  // exceed.
  const [download, written] = await Promise.all([
    page.waitForEvent('download', { timeout: 0 }),
    measure('backup', 'script.download()'),
  ]);
  // Resolves only when the download is complete, so the copy below reads a whole file.
  const downloaded = await download.path();
  // Serves twice: its time is the yardstick, and the copy is the file chosen for the restore.
  const copy = await timeOf(() => copyFileSync(downloaded, file));
  const megabytes = statSync(file).size / megabyte;
  await choose([file]);
  const restore = await measure('restore', "script.importChosen('ben')");
  for (const { name, took, sizes } of [save, written, restore]) {
    report(name, took / 1000, {
      unit: 's',
      yardstick: { name: 'copying the backup file', value: copy / 1000 },
    });
    for (const { kind, before, peak } of sizes)
      report(`  growth of the ${kind}'s memory`, peak - before, {
        unit: 'MB',
        yardstick: { name: 'the backup file', value: megabytes },
      });
  }
  const same = await page.evaluate(
    "Promise.all(['anna', 'ben'].map(script.summary)).then(([a, b]) => JSON.stringify(a) === JSON.stringify(b))",
  );
  // Closes and cleans up before a mismatch is thrown, so that a failed comparison does not leave
  // the large files behind.
  await close();
  rmSync(folder, { recursive: true, force: true });
  if (!same) throw new Error('The restored guides differ from the originals');
}

/** The proportional set size of these processes, in megabytes. */
function memoryOf(ids: readonly number[]): number {
  const kilobytes = ids.map((id) => {
    try {
      return Number(/^Pss:\s+(\d+)/m.exec(readFileSync(`/proc/${id}/smaps_rollup`, 'utf8'))?.[1]);
    } catch {
      return 0; // The process has exited.
    }
  });
  return kilobytes.reduce((sum, size) => sum + size, 0) / 1024;
}
