import { withDesign } from '../slides/design';
import { drawFrames, type SlideBatch } from './draw-frames';
import type { SlideShow } from './timeline';

export interface FramesRequest {
  readonly show: SlideShow;
  /** Its back-pressure keeps the drawing only a batch or two ahead of the encoder. */
  readonly output: WritableStream<SlideBatch>;
}

addEventListener('message', async ({ data: { show, output } }: MessageEvent<FramesRequest>) => {
  const writer = output.getWriter();
  try {
    await withDesign(show.design, async (design) => {
      for await (const batch of drawFrames(show, design)) await writer.write(batch);
    });
    await writer.close();
  } catch (error) {
    await writer.abort(error);
  }
});
