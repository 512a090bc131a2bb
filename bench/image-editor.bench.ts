import { readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { openModule } from '../e2e/module-page';
import { median, report } from './report';

const CROPS = 30;
const DECODED_4K_MB = 33;

/** How fast a drag is painted on a full frame, and what a long history of crops costs. */
export default async function imageEditor(): Promise<void> {
  const { page, close } = await openModule('page/annotate/testing/editor-load.ts');
  try {
    const alone = median(await page.evaluate<number[]>('script.dragTimes(false)'));
    const busy = median(await page.evaluate<number[]>('script.dragTimes(true)'));
    console.log(
      `pointer move to paint, with ten shapes and two blurs: ${busy.toFixed(1)} ms`,
      `(the dragged shape alone: ${alone.toFixed(1)} ms; limit: twice that)`,
    );
    await page.evaluate('script.crop(1)');
    const before = await memoryMb(page);
    await page.evaluate(`script.crop(${CROPS - 1})`);
    console.log(
      `memory after ${CROPS} crops of a 4K frame: ${await memoryMb(page)} MB`,
      `(after one: ${before} MB; keeping each decoded would add ${CROPS * DECODED_4K_MB} MB)`,
    );
  } finally {
    await close();
  }
}

/** Of all the browser's processes: Blobs lie outside the page's own. */
async function memoryMb(page: Page): Promise<number> {
  await page.requestGC();
  const session = await page.context().browser()?.newBrowserCDPSession();
  const { processInfo = [] } = (await session?.send('SystemInfo.getProcessInfo')) ?? {};
  const kilobytes = processInfo.map(({ id }) =>
    Number(/^Pss:\s+(\d+)/m.exec(readFileSync(`/proc/${id}/smaps_rollup`, 'utf8'))?.[1]),
  );
  return Math.round(kilobytes.reduce((sum, one) => sum + one, 0) / 1024);
}
