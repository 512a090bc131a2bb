/** The page's half of `bench/share/pdf.bench.ts`. */
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { paint } from '#page/drawing/testing/pixels';
import { timed } from '#page/ui/testing/timed';
import type { ExportInput } from '../../contract';
import { testExportInput } from '../../testing/test-guide';
import { generatePdf } from '../generate';

/** A guide whose steps each have a picture of their own, 1920x1080 and full of text. */
export async function longGuideInput(stepCount: number): Promise<ExportInput> {
  // Painted one after another, so that `renderedFrames[index]` is the picture of step `index`, as
  // `frameIndex` below expects.
  const renderedFrames = [];
  for (let index = 0; index < stepCount; index++) renderedFrames.push(await textScreen(index));
  const steps = renderedFrames.map((_frame, index) => ({
    id: `step_${index}`,
    title: `Open invoice ${index}`,
    description: '<p>Click <b>Invoices</b> in the menu on the left, and wait for the list.</p>',
    frameIndex: index,
    clickPoint: { x: 0.5, y: 0.5 },
  }));
  return testExportInput({ guide: sampleGuide({ steps, renderedFrames, includeIndex: true }) });
}

/**
 * The seed changes the hue, the numbers and the left offset, so the pictures differ from each
 * other. With seed 2, the line at y = 20 reads "Invoice 40" and starts at x = 22.
 */
function textScreen(seed: number): Promise<Blob> {
  return paint(1920, 1080, 'white', (context) => {
    context.font = '15px sans-serif';
    // Gives 25 lines, the last at y = 1076.
    for (let y = 20; y < 1080; y += 44) {
      context.fillStyle = `hsl(${y + seed} 60% 30%)`;
      context.fillText(`Invoice ${y * seed} was paid on time. `.repeat(7), (y + seed) % 90, y);
    }
  });
}

function reencodeInOneWorker(pictures: readonly Blob[]): Promise<void> {
  const worker = new Worker(new URL('./bare.worker.ts', import.meta.url), { type: 'module' });
  // Blobs are cloned and not transferred, so the same frames can still go into the PDF afterwards.
  worker.postMessage(pictures, []);
  // The worker posts a single message when all pictures are done, so the first one settles the
  // promise.
  return new Promise((resolve) => worker.addEventListener('message', () => resolve()));
}

export async function run(stepCount: number) {
  // The guide is painted before either timer starts, so both measure work on the same finished
  // frames.
  const input = await longGuideInput(stepCount);
  const bare = await timed(() => reencodeInOneWorker(input.guide.renderedFrames));
  let bytes = 0;
  const pdf = await timed(async () => {
    bytes = (await generatePdf(input)).blob.size;
  });
  return { bare, pdf, bytes };
}
