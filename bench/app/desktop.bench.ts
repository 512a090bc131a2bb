/*
 * Sends one large array from the page to an echoing desktop process three times and splits the
 * round trip at the moment the bytes arrived, which that process prints. Both sides use
 * milliseconds since the epoch, so their times can be subtracted.
 */
import { startProgram } from '../../e2e/support/driver';
import { loopback } from '../support/bare-work';
import { report } from '../support/report';

const BYTES = 200 * 1024 * 1024;

/** 200 MB over the bridge to the desktop process, and back again. */
export default async function measure(): Promise<void> {
  const program = await startProgram({ script: 'e2e/support/echo.cjs' });
  try {
    const page = await program.page('index.html');
    const yardstick = await loopback(BYTES);
    for (let run = 1; run <= 3; run++) {
      // The search below takes the first match, so output of an earlier run would give an old
      // arrival time.
      program.output = '';
      const [sent = 0, back = 0] = await page.evaluate(async (length) => {
        const bytes = new Uint8Array(length);
        const now = () => performance.timeOrigin + performance.now();
        const start = now();
        await desktopApi?.writeToMediaFile?.('echo', 0, bytes);
        return [start, now()];
      }, BYTES);
      const arrived = Number(/bytes arrived at ([\d.]+)/.exec(program.output)?.[1]);
      report(`run ${run}, 200 MB to the desktop process`, arrived - sent, { yardstick });
      report(`run ${run}, 200 MB back`, back - arrived, { yardstick });
    }
  } finally {
    await program.stop();
  }
}
