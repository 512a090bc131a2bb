/*
 * Simulates a minute of frames, one every 200 ms, letting `leastNeeded` pick what to drop once the
 * list is full, and checks that the ages left still spread from zero to many seconds.
 */
import { expect, test } from 'vitest';
import { leastNeeded } from './frame-memory';
import type { FrameCopy } from './frame-pixels';

test.each([7, 20])('%i frames reach back from a moment ago to many seconds', (capacity) => {
  let frames: readonly FrameCopy[] = [];
  for (let now = 0; now <= 60_000; now += 200) {
    const dropped = frames.length === capacity ? leastNeeded(frames, now) : undefined;
    const kept = frames.filter((frame) => frame !== dropped);
    frames = [...kept, { capturedAt: now } as FrameCopy];
    // Before this, the oldest frames may not have passed the 20 s reach.
    if (now < 30_000) continue;
    const ages = frames.map(({ capturedAt }) => now - capturedAt);
    for (const [from, to] of [
      [0, 0],
      [200, 1000],
      [1000, 4000],
      [5000, 21_000],
    ] as const)
      expect(ages.some((age) => age >= from && age <= to)).toBe(true);
  }
});
