import { rasterizeSvg } from '../decode';
import type { SlideBatch } from './draw-frames';
import type { FramesRequest } from './frames.worker';
import type { SlideShow } from './timeline';

/**
 * Draws a slide video in a worker of its own, and hands its frames to `consume`, one batch at a time. A failure of
 * `consume` or an abort ends the drawing.
 */
export async function streamFrames(
  show: SlideShow,
  consume: (batch: SlideBatch) => void | Promise<void>,
  signal?: AbortSignal,
): Promise<void> {
  const { readable, writable: output } = new TransformStream<SlideBatch, SlideBatch>();
  const request: FramesRequest = { show: await withoutSvg(show), output };
  const worker = new Worker(new URL('./frames.worker.ts', import.meta.url), { type: 'module' });
  const { promise: crashed, reject } = Promise.withResolvers<never>();
  worker.addEventListener('error', (event) => {
    event.preventDefault();
    reject(new Error(`A worker failed: ${event.message || 'its script could not be loaded.'}`));
  });
  try {
    worker.postMessage(request, [output]);
    await Promise.race([
      readable.pipeTo(new WritableStream({ write: consume }), { signal }),
      crashed,
    ]);
  } finally {
    worker.terminate();
  }
}

/** A worker cannot decode SVG. */
async function withoutSvg(show: SlideShow): Promise<SlideShow> {
  const rasterize = async (picture: Blob | undefined) => picture && rasterizeSvg(picture);
  const logo = await rasterize(show.design.logo);
  const backgroundImage = await rasterize(show.design.backgroundImage);
  const slides = await Promise.all(
    show.slides.map(async (slide) => ({ ...slide, picture: await rasterize(slide.picture) })),
  );
  return { ...show, slides, design: { ...show.design, logo, backgroundImage } };
}
