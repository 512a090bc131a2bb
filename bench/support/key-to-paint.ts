import type { Page } from 'playwright-core';
import type { Program } from '../../e2e/support/driver';

/** Types a sentence into what has the focus, and returns the milliseconds from each key to its paint. */
export async function keyPressesToPaint(program: Program, page: Page): Promise<number[]> {
  const times = await page.evaluateHandle(() => {
    const paints: number[] = [];
    addEventListener('keydown', ({ timeStamp }) =>
      requestAnimationFrame(() => setTimeout(() => paints.push(performance.now() - timeStamp))),
    );
    return paints;
  });
  for (const letter of 'the quick brown fox jumps over it') {
    await program.type(letter);
    await page.waitForTimeout(30);
  }
  await page.waitForTimeout(500);
  return times.jsonValue();
}
