/*
 * Saves guides with large videos in a browser page, downloads them as one backup file, restores
 * that file for a second user and compares the summaries of both. Each of the three steps runs
 * under watched, which samples the memory of the browser's processes meanwhile. It needs Linux, as
 * it reads /proc, and disk space for the videos, the profile and the backup.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openScript } from '../e2e/script-page';

const megabyte = 2 ** 20;

/** Backs up and restores four guides of two videos of 300 MB each, and watches the memory of Chromium. */
export default async function backup(): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'veldo-bench-'));
  const file = join(folder, 'all.veldb');
  const videos = ['a.webm', 'b.webm'].map((name) => join(folder, name));
  // Random bytes cannot be compressed, so the size of the backup reflects the full size of the
  // videos.
  for (const video of videos)
    execFileSync('dd', ['if=/dev/urandom', `of=${video}`, 'bs=1M', 'count=300', 'status=none']);
  const { page, choose, processes, close } = await openScript(
    'page/guides/testing/travel.ts',
    join(folder, 'profile'),
  );

  /** Runs a function of the page, and prints its time and by how much Chromium grew meanwhile. */
  const watched = async (name: string, call: string) => {
    const running = await processes();
    // The process ids are fixed before the work starts, so a process that begins during it is not
    // counted. Growth is the highest sample minus the first: from 200 MB to a peak of 260 MB makes
    // 60 MB.
    const sizes = ['renderer', 'browser'].map((kind) => {
      const ids = running.filter(({ type }) => type === kind).map(({ id }) => id);
      const before = memoryOf(ids);
      return { kind, ids, before, highest: before };
    });
    // Samples ten times a second, so a shorter peak can fall between two samples.
    const watch = setInterval(() => {
      for (const size of sizes) size.highest = Math.max(size.highest, memoryOf(size.ids));
    }, 100);
    const start = Date.now();
    await page.evaluate(call);
    clearInterval(watch);
    const growth = sizes.map((size) => `${size.kind} ${Math.round(size.highest - size.before)} MB`);
    console.log(
      `${name}: ${Math.round((Date.now() - start) / 1000)} s, growth: ${growth.join(', ')}`,
    );
  };

  await choose(videos);
  await watched('save', 'script.saveGuides(4)');
  // The wait for the download begins together with the call that causes it, so the event cannot
  // slip by. A timeout of 0 means no limit.
  const [download] = await Promise.all([
    page.waitForEvent('download', { timeout: 0 }),
    watched('backup', 'script.download()'),
  ]);
  await download.saveAs(file);
  console.log(`the backup has ${Math.round(statSync(file).size / megabyte)} MB`);
  await choose([file]);
  await watched('restore', "script.importChosen('ben')");
  // Passed as text, since script exists only in the page. Comparing JSON text also makes the order
  // of keys and entries count.
  const same = await page.evaluate(
    "Promise.all(['anna', 'ben'].map(script.summary)).then(([a, b]) => JSON.stringify(a) === JSON.stringify(b))",
  );
  console.log(same ? 'all came back' : 'NOT ALL CAME BACK');
  await close();
  rmSync(folder, { recursive: true, force: true });
}

/** Megabytes that belong to these processes, shared ones counted in parts. */
function memoryOf(ids: readonly number[]): number {
  const kilobytes = ids.map((id) => {
    try {
      return Number(/^Pss:\s+(\d+)/m.exec(readFileSync(`/proc/${id}/smaps_rollup`, 'utf8'))?.[1]);
    } catch {
      // An ended process adds nothing, which keeps the sampling going when a process stops midway.
      return 0; // The process has ended.
    }
  });
  return kilobytes.reduce((sum, size) => sum + size, 0) / 1024;
}
