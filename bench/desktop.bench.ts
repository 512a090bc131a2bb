/*
 * Runs three rounds, each reading the paint times of a started program and then sending 200 MB to
 * its desktop process and back. The desktop process prints when it started and when the bytes
 * arrived, and the page supplies the other times. All are milliseconds since the epoch, so times
 * from the two processes can be subtracted.
 */
import { startProgram } from '../e2e/driver';
import { report } from './report';

/** From the start of the process to its first paint, and 200 MB to the desktop process and back again. */
export default async function measure(): Promise<void> {
  const program = await startProgram({ script: 'e2e/echo.cjs' });
  try {
    for (let run = 1; run <= 3; run++) {
      // The first round uses the start made above, so its output must be kept. Later rounds clear
      // it first, because timeOf takes the first match and would find the old process.
      if (run > 1) {
        program.output = '';
        await program.killAndRestart();
      }
      const page = await program.page('index.html');
      const timeOf = (event: string) =>
        Number(new RegExp(`${event} at ([\\d.]+)`).exec(program.output)?.[1]);
      const started = timeOf('process started');
      const paints = await page.evaluate(
        () =>
          new Promise<number[]>((resolve) => {
            const times: number[] = [];
            new PerformanceObserver((list) => {
              for (const { startTime } of list.getEntries())
                times.push(performance.timeOrigin + startTime);
              // The two paint entries, first paint and first contentful paint, may come in one
              // batch or two, so the promise waits for both.
              if (times.length === 2) resolve(times);
            }).observe({ type: 'paint', buffered: true });
          }),
      );
      const [firstPaint = NaN, contentPaint = NaN] = paints;
      const [sent = 0, back = 0] = await page.evaluate(async () => {
        const bytes = new Uint8Array(200 * 1024 * 1024);
        const now = () => performance.timeOrigin + performance.now();
        const start = now();
        await desktopApi?.saveTempVideo?.('', { bufferData: bytes, name: 'echo' });
        return [start, now()];
      });
      const arrived = timeOf('bytes arrived');
      report(`run ${run}, first paint`, firstPaint - started);
      report(`run ${run}, first contentful paint`, contentPaint - started);
      report(`run ${run}, 200 MB to the desktop process`, arrived - sent);
      report(`run ${run}, 200 MB back`, back - arrived);
    }
  } finally {
    await program.stop();
  }
}
