/** Draws a slide video frame by frame. Frame n shows the time n/30 s, however long the drawing takes. */
import type { Rect } from '#model/geometry';
import { type FrameBatch, patchAround, rgbaToYuv } from '#model/video-frames';
import { type Context2D, createContext } from '../canvas';
import { type LoadedDesign, SLIDE_SIZE } from '../slides/design';
import { createScene, createStage, drawEmptyStage, renderLayer, type Scene } from './scenes';
import {
  FADE_MS,
  fadeOpacity,
  frameTimes,
  type Moment,
  momentAt,
  type SlideShow,
} from './timeline';

const WHOLE_SLIDE: Rect = { x: 0, y: 0, ...SLIDE_SIZE };
/** Larger batches would make the page pause while it hands them on. */
const BATCH_BYTES = 3_000_000;

interface Patch {
  readonly rect: Rect;
  readonly pixels: Uint8Array;
}

/**
 * Holds only what differs from the frame before, so frames must be applied in order and none may
 * be skipped.
 */
type Frame = readonly Patch[];

export interface SlideBatch {
  /** The slide that the frames belong to; absent in the closing fade. */
  readonly slideIndex?: number;
  readonly batch: FrameBatch;
}

/**
 * Draws lazily, as batches are asked for. A first slide of 2800 ms gives 24 frames of fade and 60
 * of movement, and the closing fade adds 24.
 */
export async function* drawFrames(
  { slides, includeSubtitles }: SlideShow,
  design: LoadedDesign,
): AsyncGenerator<SlideBatch> {
  const stage = createStage(design, includeSubtitles);
  const painter = new PatchPainter();
  const empty = renderLayer((context) => drawEmptyStage(context, stage));
  let lastPicture = empty;
  let startMs = 0;
  for (const [slideIndex, slide] of slides.entries()) {
    const isFirst = slideIndex === 0;
    const scene = await createScene(stage, slide, isFirst);
    const fadeMs = isFirst && !slide.isEmbeddedTitle ? FADE_MS : 0;
    // A first slide shorter than the fade still gets the whole fade: with 100 ms, `movingMs` is 0
    // and the slide takes 800 ms.
    const movingMs = Math.max(0, slide.durationMs - fadeMs);
    if (fadeMs) {
      const target = renderLayer((context) => scene.draw(context));
      yield* inBatches(crossfade(painter, empty, target), slideIndex);
      // The fade reads this bitmap until its last frame, so it can be closed only after `yield*`
      // has run through.
      target.close();
    }
    yield* inBatches(animate(painter, scene, startMs + fadeMs, movingMs), slideIndex);
    // Must come before `scene.close()`, which releases what the scene draws from. The last moving
    // frame falls just short of the end, so the finished state is drawn separately for the closing
    // fade.
    if (slideIndex === slides.length - 1) {
      lastPicture = renderLayer((context) => scene.draw(context, momentAt(movingMs, movingMs)));
    }
    scene.close();
    startMs += fadeMs + movingMs;
  }
  yield* inBatches(crossfade(painter, lastPicture, empty));
}

/**
 * Starts at opacity 0 and ends at 766.7 ms with about 99.7%; the full picture is left to whatever
 * follows.
 */
function* crossfade(painter: PatchPainter, from: ImageBitmap, to: ImageBitmap): Generator<Frame> {
  for (const elapsedMs of frameTimes(0, FADE_MS)) {
    yield painter.paint([WHOLE_SLIDE], (context) => {
      context.drawImage(from, 0, 0);
      context.globalAlpha = fadeOpacity(elapsedMs);
      context.drawImage(to, 0, 0);
    });
  }
}

function* animate(
  painter: PatchPainter,
  scene: Scene,
  startMs: number,
  lengthMs: number,
): Generator<Frame> {
  let previous: Moment | undefined;
  for (const elapsedMs of frameTimes(startMs, lengthMs)) {
    const moment = momentAt(elapsedMs, lengthMs);
    // The first frame of a slide replaces another picture, so it is painted whole. Later ones
    // repaint only what the scene reports as changed.
    const areas = previous ? scene.changes(previous, moment) : [WHOLE_SLIDE];
    yield painter.paint(areas, (context) => scene.draw(context, moment));
    previous = moment;
  }
}

/** Draws areas of a slide, each on a small canvas: reading them from one large canvas costs half as much again. */
class PatchPainter {
  /** The canvases of the frame before, by size. */
  #contexts = new Map<string, Context2D>();

  /**
   * Only canvases used in the frame before are kept, so sizes that go out of use do not pile up.
   * Two areas of one size may share a canvas, because the pixels of the first are read before the
   * second is drawn.
   */
  paint(areas: readonly Rect[], draw: (context: Context2D) => void): Frame {
    const reusable = this.#contexts;
    this.#contexts = new Map();
    return areas
      .flatMap((area) => patchAround(area) ?? [])
      .map((rect) => {
        const key = `${rect.width}x${rect.height}`;
        const context = reusable.get(key) ?? createContext(rect);
        this.#contexts.set(key, context);
        // Clears the old pixels and also the old translation and opacity, which would otherwise
        // carry over into this patch.
        context.reset();
        context.translate(-rect.x, -rect.y);
        draw(context);
        const { data } = context.getImageData(0, 0, rect.width, rect.height);
        return { rect, pixels: rgbaToYuv(data, rect) };
      });
  }
}

function* inBatches(frames: Iterable<Frame>, slideIndex?: number): Generator<SlideBatch> {
  let pending: Frame[] = [];
  let bytes = 0;
  for (const frame of frames) {
    pending.push(frame);
    for (const patch of frame) bytes += patch.pixels.length;
    // The limit is checked after a frame is added, and frames are not split: two of 2,000,000
    // bytes leave as one batch of 4,000,000.
    if (bytes < BATCH_BYTES) continue;
    yield { slideIndex, batch: toBatch(pending, bytes) };
    pending = [];
    bytes = 0;
  }
  if (pending.length) yield { slideIndex, batch: toBatch(pending, bytes) };
}

/**
 * `bytes` must be the sum of the patch lengths. Pixels are packed in the order of the rectangles,
 * without offsets, so the reader has to walk both in step.
 */
function toBatch(frames: readonly Frame[], bytes: number): FrameBatch {
  const pixels = new Uint8Array(bytes);
  let offset = 0;
  for (const patch of frames.flat()) {
    pixels.set(patch.pixels, offset);
    offset += patch.pixels.length;
  }
  return { frames: frames.map((frame) => frame.map((patch) => patch.rect)), pixels };
}
