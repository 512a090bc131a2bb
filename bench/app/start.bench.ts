/*
 * Restarts two programs in turns, the real page and an empty one, and compares the medians of
 * their first paints. Taking turns spreads a passing load of the machine over both series. Each
 * time runs from the start that the process prints to the paint that the page records, both in
 * milliseconds since the epoch.
 */
import { type Program, startProgram } from '../../e2e/support/driver';
import { median, report } from '../support/report';

const RUNS = 5;
const MAX_RATIO = 1.2;

/** From the start of the process to the first paint, in turns with an empty page in the same shell. */
export default async function measure(): Promise<void> {
  const program = await startProgram({ script: 'e2e/support/echo.cjs' });
  const empty = await startProgram({ script: 'bench/support/empty-page.cjs' });
  try {
    const times: number[] = [];
    const emptyTimes: number[] = [];
    for (let run = 0; run < RUNS; run++) {
      times.push(await timeRestart(program));
      emptyTimes.push(await timeRestart(empty));
    }
    report('first paint', median(times), {
      yardstick: { name: 'an empty page', value: median(emptyTimes), maxRatio: MAX_RATIO },
    });
  } finally {
    await Promise.all([program.stop(), empty.stop()]);
  }
}

async function timeRestart(program: Program): Promise<number> {
  // Must come before the restart, or the search below would find the start of the previous
  // process.
  program.output = '';
  await program.killAndRestart();
  const page = await program.page('index.html');
  const painted = await page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        // With buffered set, the observer also gets paints from before it was made, so a page that
        // is already painted still resolves.
        new PerformanceObserver((list) => {
          resolve(performance.timeOrigin + (list.getEntries()[0]?.startTime ?? NaN));
        }).observe({ type: 'paint', buffered: true });
      }),
  );
  return painted - Number(/process started at ([\d.]+)/.exec(program.output)?.[1]);
}
