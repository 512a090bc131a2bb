/*
 * Makes small pictures in code and reads their pixels back, so that a drawing can be checked by
 * colour. `paint` fills a canvas and encodes it; `readPixels` goes the other way, from an encoded
 * picture to a canvas whose pixels `colorAt` turns into hex strings.
 */
import type { Rect } from '#model/geometry';
import { toHex } from '#model/to-hex';
import { createContext, encodeCanvas, withBitmap, type Context2D } from '../canvas';

/** A PNG of one colour, with whatever `draw` adds. */
export async function paint(
  width: number,
  height: number,
  color: string,
  draw?: (context: Context2D) => void,
): Promise<Blob> {
  const context = createContext({ width, height });
  // The ground comes first, because `draw` paints over it.
  fill(context, color, { x: 0, y: 0, width, height });
  draw?.(context);
  return (await encodeCanvas(context)).picture;
}

export function fill(context: Context2D, color: string, { x, y, width, height }: Rect): void {
  context.fillStyle = color;
  context.fillRect(x, y, width, height);
}

export function svg(width: number, height: number, color: string): Blob {
  const markup = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">
    <rect width="100%" height="100%" fill="${color}"/></svg>`;
  return new Blob([markup], { type: 'image/svg+xml' });
}

/**
 * The type claims a PNG but the bytes are plain text, so decoding it fails.
 */
export const brokenPicture = new Blob(['not a picture'], { type: 'image/png' });

/** "#rrggbb", with two more digits where the pixel is not opaque. */
export function colorAt(context: Context2D, x: number, y: number): string {
  // Four bytes: red, green, blue and alpha.
  const channels = Array.from(context.getImageData(x, y, 1, 1).data);
  // Only a final "ff" is cut: opaque white, "ffffffff", gives "#ffffff", while "ff000080" keeps
  // its alpha.
  return `#${toHex(channels).replace(/ff$/, '')}`;
}

export function readPixels(picture: Blob) {
  return withBitmap(picture, 'The result is no picture.', (bitmap) => {
    const context = createContext(bitmap);
    context.drawImage(bitmap, 0, 0);
    return {
      context,
      size: [bitmap.width, bitmap.height],
      // Reads from the canvas, which has its own copy of the pixels, and so does not need the
      // bitmap.
      at: (x: number, y: number) => colorAt(context, x, y),
    };
  });
}
