/** The page's half of `bench/share/gif.bench.ts`. */
import { dataUrlOf } from '#page/drawing/data-url';
import type { ExportInput } from '#page/export/contract';
import { longGuideInput } from '#page/export/pdf/testing/load';
import { timed } from '#page/ui/testing/timed';
import { generateGif } from '../generate';

/**
 * The empty ending text leaves out the closing frame, and without `summarizeLongDescriptions` no
 * slide is summarized.
 */
const OPTIONS = {
  durationPerStep: 1,
  endingText: '',
  gradientColor: '#4F46E5',
  gradientTemplate: 1,
  includeSubtitles: true,
  includeStepNumbers: true,
};

/**
 * `prepare` sets the input that `run` reads, and `run` sets the GIF that `gifAsBase64` reads, so
 * they must be called in that order.
 */
let input: ExportInput;
let gif: Blob;

export async function prepare(stepCount: number): Promise<void> {
  input = await longGuideInput(stepCount);
}

export function run() {
  return timed(async () => {
    gif = (await generateGif(input, OPTIONS, new AbortController().signal)).blob;
  });
}

export async function gifAsBase64(): Promise<string> {
  const dataUrl = await dataUrlOf(gif);
  return dataUrl.slice(dataUrl.indexOf(',') + 1);
}
