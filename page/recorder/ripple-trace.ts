/** Recognises the click ripple in a frame. It is translucent, so only its shape and hue give it away. */
import type { Rect } from '#model/geometry';
import { pixelBounds, type FrameCopy } from './frame-pixels';

/** A colour without its brightness: the blue and red differences of YUV. */
type Chroma = readonly [blue: number, red: number];

/** Frames can still show a ripple this long after it should have gone. */
export const rippleLingerMs = 100;

const rippleChroma = chromaOf(34, 197, 94);
/** The circle's radius grows within this range, as a share of the width of the ripple's window. */
const radii = { smallest: 0.04, largest: 0.34 };
/** Pixels between the samples inside and outside the circle's edge. Frames have chroma for every second pixel. */
const edgeWidth = 4;
/** By how much the inside must be nearer to the ripple's colour than the outside. */
const minContrast = 3;
const directions = Array.from({ length: 24 }, (_, index) => (index * Math.PI) / 12);
/** Text and borders below the ripple hide its edge in the other directions. */
const minDirections = 18;

/** Whether a green circle lies around the centre of an area. */
export function showsRipple(frame: FrameCopy, area: Rect): boolean {
  const { left, top, right, bottom } = pixelBounds(frame, area);
  function distanceToGreen(radius: number, angle: number): number {
    const x = Math.round((left + right) / 2 + radius * Math.cos(angle));
    const y = Math.round((top + bottom) / 2 + radius * Math.sin(angle));
    const [blue, red] = chromaAt(frame, x, y);
    return Math.hypot(blue - rippleChroma[0], red - rippleChroma[1]);
  }
  const width = right - left;
  for (let radius = width * radii.smallest; radius <= width * radii.largest; radius++) {
    const edges = directions.filter(
      (angle) =>
        distanceToGreen(radius + edgeWidth, angle) - distanceToGreen(radius, angle) >= minContrast,
    );
    if (edges.length >= minDirections) return true;
  }
  return false;
}

/** Reads an RGB frame (one plane), NV12 (two) or I420 (three). */
function chromaAt({ data, init: { layout, format } }: FrameCopy, x: number, y: number): Chroma {
  function byte(plane: number, column: number, row: number): number {
    const { offset = 0, stride = 0 } = layout[plane] ?? {};
    return data[offset + row * stride + column] ?? 0;
  }
  if (layout.length === 1) {
    const channel = (index: number) => byte(0, x * 4 + index, y);
    const redAt = format.startsWith('BGR') ? 2 : 0;
    return chromaOf(channel(redAt), channel(1), channel(2 - redAt));
  }
  const [column, row] = [x >> 1, y >> 1];
  if (layout.length === 2) return [byte(1, 2 * column, row), byte(1, 2 * column + 1, row)];
  return [byte(1, column, row), byte(2, column, row)];
}

/** BT.601, in the limited range of video. */
function chromaOf(red: number, green: number, blue: number): Chroma {
  return [
    128 - 0.148 * red - 0.291 * green + 0.439 * blue,
    128 + 0.439 * red - 0.368 * green - 0.071 * blue,
  ];
}
