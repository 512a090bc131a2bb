import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openScript } from '../../e2e/support/script-page';

const megabyte = 2 ** 20;

/** Backs up and restores four guides of two videos of 300 MB each, and watches the memory of Chromium. */
export default async function backup(): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'veldo-bench-'));
  const file = join(folder, 'all.veldb');
  const videos = ['a.webm', 'b.webm'].map((name) => join(folder, name));
  for (const video of videos)
    execFileSync('dd', ['if=/dev/urandom', `of=${video}`, 'bs=1M', 'count=300', 'status=none']);
  const { page, choose, processes, close } = await openScript(
    'page/guides/testing/travel.ts',
    join(folder, 'profile'),
  );

  /** Evaluates a call in the page, and prints its duration and Chromium's memory growth. */
  const measure = async (name: string, call: string) => {
    const running = await processes();
    const sizes = ['renderer', 'browser'].map((kind) => {
      const ids = running.filter(({ type }) => type === kind).map(({ id }) => id);
      const before = memoryOf(ids);
      return { kind, ids, before, peak: before };
    });
    const timer = setInterval(() => {
      for (const size of sizes) size.peak = Math.max(size.peak, memoryOf(size.ids));
    }, 100);
    const start = Date.now();
    await page.evaluate(call);
    clearInterval(timer);
    const growth = sizes.map((size) => `${size.kind} ${Math.round(size.peak - size.before)} MB`);
    console.log(
      `${name}: ${Math.round((Date.now() - start) / 1000)} s, growth: ${growth.join(', ')}`,
    );
  };

  await choose(videos);
  await measure('save', 'script.saveGuides(4)');
  const [download] = await Promise.all([
    page.waitForEvent('download', { timeout: 0 }),
    measure('backup', 'script.download()'),
  ]);
  await download.saveAs(file);
  console.log(`the backup has ${Math.round(statSync(file).size / megabyte)} MB`);
  await choose([file]);
  await measure('restore', "script.importChosen('ben')");
  const same = await page.evaluate(
    "Promise.all(['anna', 'ben'].map(script.summary)).then(([a, b]) => JSON.stringify(a) === JSON.stringify(b))",
  );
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
