import type { Rect } from '#model/geometry';
import type { Cleared } from '#model/capture/records';

/** A copy of a stream's frame. */
export interface Copy {
  readonly data: Uint8Array<ArrayBuffer>;
  readonly form: VideoFrameBufferInit;
  /** By the system's clock, in milliseconds. */
  readonly captured: number;
}

/** What a ripple needs to leave the screen. Milliseconds. */
const leaving = 20;

/**
 * The frame that shows what was clicked, without the program. The recording window may leave the screen a little
 * late, and the program below it may need a moment to draw what had been covered: until then the place is flat.
 */
export function firstClear(
  frames: readonly Copy[],
  { since, wasClear, place }: Cleared,
): Copy | undefined {
  const last = frames.findLastIndex(({ captured }) => captured <= since);
  const before = frames[last];
  // A still screen sends few frames: the next one may already show what the click did.
  if (wasClear) return before ?? frames[0];
  const after = frames.slice(last + 1);
  if (!place) return after.find(({ captured }) => captured >= since + leaving);
  const covered = before && brightness(before, place);
  return after.find((frame, index) => {
    const shown = brightness(frame, place);
    if (covered && isSame(shown, covered)) return false;
    const next = after[index + 1];
    return !isFlat(shown) || (next && isSame(shown, brightness(next, place)));
  });
}

/** Samples of a place: a frame's first plane holds its brightness. */
function brightness({ data, form }: Copy, place: Rect): number[] {
  const [plane] = form.layout ?? [];
  if (!plane) return [];
  const samples: number[] = [];
  const width = plane.stride;
  const right = Math.floor((place.x + place.width) * width);
  const bottom = Math.floor((place.y + place.height) * form.codedHeight);
  for (let y = Math.ceil(place.y * form.codedHeight); y < bottom; y += 8)
    for (let x = Math.ceil(place.x * width); x < right; x += 4)
      samples.push(data[plane.offset + y * width + x] ?? 0);
  return samples;
}

/** Frames of a still picture differ by a shade. */
const near = (a: number, b: number | undefined) => Math.abs(a - (b ?? 0)) <= 2;

const isSame = (one: readonly number[], other: readonly number[]) =>
  one.every((value, index) => near(value, other[index]));

const isFlat = (samples: readonly number[]) => samples.every((value) => near(value, samples[0]));
