/*
 * Measures the processor time of the whole browser over ten seconds while the sign-in screen is
 * left alone. The session belongs to the browser rather than the page, so that it can list the
 * processes and their running totals. The pause before the first reading keeps the work of
 * starting out of the result.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { startProgram } from '../../e2e/support/driver';
import { waitForView } from '../../e2e/support/views';
import { report } from '../support/report';

const settleMs = 5000;
const measureMs = 10_000;

/** How much of a processor the idle sign-in screen takes, without a graphics card. */
export default async function measure(): Promise<void> {
  const program = await startProgram();
  try {
    const page = await program.page();
    await waitForView(page, 'auth');
    const browser = await page.context().browser()?.newBrowserCDPSession();
    if (!browser) throw new Error('The page has no browser');
    const cpuSeconds = async () => {
      const { processInfo } = await browser.send('SystemInfo.getProcessInfo');
      return processInfo.reduce((sum, { cpuTime }) => sum + cpuTime, 0);
    };
    await sleep(settleMs);
    const before = await cpuSeconds();
    await sleep(measureMs);
    // The totals grow from the start of a process, so only their difference counts: 0.8 s of work
    // in 10 s gives 0.08, reported as 8%.
    const share = ((await cpuSeconds()) - before) / (measureMs / 1000);
    report('idle sign-in screen, of one processor', share * 100, { unit: '%', limit: 10 });
  } finally {
    await program.stop();
  }
}
