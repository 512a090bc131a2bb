/** The main clip of a slide video: drawn in a worker, and encoded by the desktop process as the frames come. */
import { streamFrames } from '#page/drawing/slide-frames/stream-frames';
import type { SlideShow } from '#page/drawing/slide-frames/timeline';
import { type Compression, desktop } from '#page/outside/desktop';
import { whileOpen } from '#page/outside/while-open';

interface ClipOptions {
  readonly compression: Compression;
  readonly signal: AbortSignal;
  /** Called when the first frames of a slide are ready. */
  onSlide(index: number): void;
}

/** Makes the clip, and lends its id to `assemble`. However it ends, the clip is removed. */
export async function withClip<Result>(
  show: SlideShow,
  { compression, signal: cancel, onSlide }: ClipOptions,
  assemble: (clipId: string) => Promise<Result>,
): Promise<Result> {
  const clipId = crypto.randomUUID();
  const open = (signal: AbortSignal) => desktop.videoBeginClip(clipId, compression, signal);
  let currentSlide: number | undefined;
  return whileOpen(open, cancel, async (signal) => {
    await streamFrames(
      show,
      ({ slideIndex, batch }) => {
        if (slideIndex !== undefined && slideIndex !== currentSlide) onSlide(slideIndex);
        currentSlide = slideIndex;
        return desktop.videoAddFrames(clipId, batch);
      },
      signal,
    );
    await desktop.videoEndClip(clipId);
    return assemble(clipId);
  });
}
