/*
 * Opens the same browser profile again and again, lets a script save numbered guides, and kills
 * the browser at a random moment. What the next round finds must lie between the last confirmed
 * save of a guide and the last save begun. The profile, `saved` and `begun` therefore carry over
 * from round to round.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { openScript } from '../support/script-page';

/** Set `VELDO_KILLS` for a longer run. */
const kills = Number(process.env.VELDO_KILLS ?? 8);

test('a crash during a save leaves the old or the new guide, never a mixture', async () => {
  const profile = await mkdtemp(join(tmpdir(), 'veldo-crash-'));
  const saved: Record<string, number> = {};
  let begun = 0;
  let interrupted = 0;
  // With 8 kills there are nine openings: the first has nothing to check, and the other eight
  // check what the kill before them left.
  for (let round = 0; round <= kills; round++) {
    const { page, kill } = await openScript('page/guides/testing/crash-load.ts', profile);
    const found = await page.evaluate<Record<string, string>>('script.foundSaves()');
    for (const [id, save] of Object.entries(saved)) {
      const now = Number(found[id]);
      // With save 12 confirmed and 13 begun, 12 and 13 pass while 11 and 14 fail. A lost guide
      // gives NaN, which fails both comparisons.
      expect([id, save, now >= save && now <= begun]).toEqual([id, save, true]);
      // A save may have been stored just before its report was cut off, so the number found
      // becomes the new lower bound.
      saved[id] = now;
    }
    let isSaving = false;
    await page.exposeFunction('say', (line: string) => {
      const [word, id = '', save] = line.split(' ');
      isSaving = word === 'begun';
      if (isSaving) begun = Number(save);
      else saved[id] = Number(save);
    });
    // `void` drops the promise, so the call returns while the saving goes on. Starting at `begun +
    // 1` keeps the numbers rising across rounds.
    await page.evaluate(`void script.saveOn(${begun + 1}, say)`);
    // This waits only in the first round, since `saved` keeps its four ids afterwards.
    await expect.poll(() => Object.keys(saved)).toHaveLength(4);
    await setTimeout(100 + Math.random() * 200);
    await kill();
    if (isSaving) interrupted++;
  }
  // Without a kill in the middle of a save, the rounds would have proved nothing about interrupted
  // saves.
  expect(interrupted).toBeGreaterThan(0);
  console.log(`${begun} saves, ${interrupted} of them interrupted`);
  await rm(profile, { recursive: true, force: true });
});
