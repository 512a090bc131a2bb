import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { withScript } from '../../e2e/support/script-page';
import { report, type Timing } from '../support/report';

const entry = 'page/guides/testing/store-load.ts';
const pauseLimitMs = 100;

interface StoreLoad {
  fill: (guides: number, steps: number) => void;
  list: () => Timing;
  readRecords: () => Timing;
  openAndSave: (steps: number, pictureBytes: number) => Record<string, Timing & { bare: number }>;
}

/** How fast a library is listed, and a long guide opened and saved; with the page's longest pause. */
export default async function measure(): Promise<void> {
  await measureList(500, 20);
  await measureList(2000, 30);
  await withScript<StoreLoad>(entry, async ({ openAndSave }) => {
    for (const [name, timing] of Object.entries(await openAndSave(200, 300_000)))
      reportTiming(`guide of 200 steps, ${name}`, timing, timing.bare);
  });
}

/** The browser restarts after filling, so that the first listing finds no cache. */
async function measureList(guides: number, steps: number): Promise<void> {
  const profile = await mkdtemp(join(tmpdir(), 'veldo-bench-'));
  try {
    await withScript<StoreLoad>(entry, ({ fill }) => fill(guides, steps), profile);
    await withScript<StoreLoad>(
      entry,
      async ({ list, readRecords }) => {
        const [cold, warm, bare] = [await list(), await list(), await readRecords()];
        reportTiming(`list ${guides} guides, cold`, cold, bare.took);
        reportTiming(`list ${guides} guides, warm`, warm, bare.took);
      },
      profile,
    );
  } finally {
    await rm(profile, { recursive: true, force: true });
  }
}

function reportTiming(name: string, { took, pause }: Timing, bare: number): void {
  report(name, took, { yardstick: { name: 'the database alone', value: bare } });
  report('  longest pause', pause, { limit: pauseLimitMs });
}
