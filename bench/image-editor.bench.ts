/*
 * Times drags in the annotation editor's load script, first with the dragged shape alone and then
 * on a busy frame, and compares the browser's memory after one crop and after thirty. The process
 * ids for the memory come from a DevTools session with the browser.
 */
import { readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { openScript } from '../e2e/script-page';
import { median, report } from './report';

const CROPS = 30;

interface EditorLoad {
  dragTimes: (isBusy: boolean) => number[];
  crop: (times: number) => void;
}

/** How fast a drag is painted on a full frame, and what a long history of crops costs. */
export default async function imageEditor(): Promise<void> {
  const { script, page, close } = await openScript<EditorLoad>(
    'page/annotate/testing/editor-load.ts',
  );
  try {
    const alone = median(await script.dragTimes(false));
    report(
      'pointer move to paint, with ten shapes and two blurs',
      median(await script.dragTimes(true)),
      {
        yardstick: { name: 'the dragged shape alone', value: alone, maxRatio: 2 },
      },
    );
    // The history grows from here on: one crop for the yardstick, then 29 more for the total of
    // 30.
    await script.crop(1);
    const afterOne = await memoryMb(page);
    await script.crop(CROPS - 1);
    report(`memory after ${CROPS} crops of a 4K frame`, await memoryMb(page), {
      unit: 'MB',
      yardstick: { name: 'after one', value: afterOne },
    });
  } finally {
    await close();
  }
}

/** Of all the browser's processes: Blobs lie outside the page's own. */
async function memoryMb(page: Page): Promise<number> {
  // Done before each reading, so that garbage from the crops is not taken for history.
  await page.requestGC();
  const session = await page.context().browser()?.newBrowserCDPSession();
  // Without a browser object there is no session; the list is then empty and the result 0.
  const { processInfo = [] } = (await session?.send('SystemInfo.getProcessInfo')) ?? {};
  const kilobytes = processInfo.map(({ id }) =>
    Number(/^Pss:\s+(\d+)/m.exec(readFileSync(`/proc/${id}/smaps_rollup`, 'utf8'))?.[1]),
  );
  // The kernel reports kilobytes, so 524,288 becomes 512 MB.
  return Math.round(kilobytes.reduce((sum, one) => sum + one, 0) / 1024);
}
