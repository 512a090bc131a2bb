/*
 * Opens the annotation editor's load script in a browser page, times drags with and without other
 * shapes on the frame, and then compares memory after one crop with memory after thirty. The crops
 * add up in the same page, so the order of the calls matters.
 */
import { readFileSync } from 'node:fs';
import { openScript } from '../../e2e/support/script-page';
import { median, report } from '../support/report';

const CROPS = 30;

interface EditorLoad {
  dragTimes: (isBusy: boolean) => number[];
  crop: (times: number) => void;
}

/** How fast a drag is painted on a full frame, and what a long history of crops costs. */
export default async function imageEditor(): Promise<void> {
  const { script, page, processes, close } = await openScript<EditorLoad>(
    'page/annotate/testing/editor-load.ts',
  );
  // Collects garbage before reading, so that the figure shows what the history holds on to.
  async function memoryAfterCrops(times: number) {
    await script.crop(times);
    await page.requestGC();
    return memoryMb(await processes());
  }
  try {
    const alone = median(await script.dragTimes(false));
    report(
      'pointer move to paint, with ten shapes and two blurs',
      median(await script.dragTimes(true)),
      {
        yardstick: { name: 'the dragged shape alone', value: alone, maxRatio: 2 },
      },
    );
    const afterOne = await memoryAfterCrops(1);
    // Adds 29 crops to the one already made, which gives the 30 in the label.
    report(`memory after ${CROPS} crops of a 4K frame`, await memoryAfterCrops(CROPS - 1), {
      unit: 'MB',
      yardstick: { name: 'after one', value: afterOne },
    });
  } finally {
    await close();
  }
}

/** Of all the browser's processes: Blobs lie outside the page's own. */
function memoryMb(processes: readonly { readonly id: number }[]): number {
  // Pss divides shared pages among their users, so the sum over processes does not count them
  // twice. An entry without that line would turn the sum into NaN.
  const kilobytes = processes.map(({ id }) =>
    Number(/^Pss:\s+(\d+)/m.exec(readFileSync(`/proc/${id}/smaps_rollup`, 'utf8'))?.[1]),
  );
  return Math.round(kilobytes.reduce((sum, one) => sum + one, 0) / 1024);
}
