/** Canvases, decoding and encoding: what works alike on a page and in a worker. */
import type { Size } from '#model/geometry';

export type Context2D = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;

/** A picture that can be drawn at once. */
export type DecodedPicture = ImageBitmap | HTMLImageElement | HTMLCanvasElement | OffscreenCanvas;

export interface Encoding {
  /** Absent: PNG. */
  readonly type?: 'image/png' | 'image/jpeg' | 'image/webp';
  /** From 0 to 1; PNG ignores it. */
  readonly quality?: number;
}

export interface EncodedPicture extends Size {
  readonly picture: Blob;
}

const MAX_SIDE = 65_535;
const MAX_AREA = 16_384 ** 2;

/** Whether a canvas can be that large. Beyond it, what is drawn comes out empty. */
export function fitsCanvas({ width, height }: Size): boolean {
  return Math.max(width, height) <= MAX_SIDE && width * height <= MAX_AREA;
}

/** A transparent off-screen canvas. Fractions of a pixel are dropped, but it is never empty. */
export function createContext({ width, height }: Size): OffscreenCanvasRenderingContext2D {
  const canvas = new OffscreenCanvas(
    Math.max(1, Math.floor(width)),
    Math.max(1, Math.floor(height)),
  );
  // What is encoded is read back at once: drawn by the graphics card it would take twice as long.
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('Could not get canvas context');
  return context;
}

/** Decodes any picture but SVG, lends it to `callback`, and frees its pixels afterwards. */
export async function withBitmap<Result>(
  picture: Blob,
  failureMessage: string,
  callback: (bitmap: ImageBitmap) => Result | Promise<Result>,
): Promise<Result> {
  const bitmap = await createImageBitmap(picture).catch((cause: unknown) => {
    throw new Error(failureMessage, { cause });
  });
  try {
    return await callback(bitmap);
  } finally {
    bitmap.close();
  }
}

/**
 * Lends a canvas to `callback`, and frees its pixels afterwards. The next canvas can then take the same memory; fresh
 * memory is slow.
 */
export function withCanvas<Result>(
  context: OffscreenCanvasRenderingContext2D,
  callback: (context: OffscreenCanvasRenderingContext2D) => Result,
): Result {
  const result = callback(context);
  context.canvas.width = 0;
  return result;
}

/** Encodes a canvas and frees its pixels: it is empty afterwards. */
export async function encodeCanvas(
  context: OffscreenCanvasRenderingContext2D,
  { type = 'image/png', quality }: Encoding = {},
): Promise<EncodedPicture> {
  const { canvas } = context;
  const { width, height } = canvas;
  if (type === 'image/jpeg') {
    // JPEG has no transparency, and the encoder would turn it black.
    context.resetTransform();
    context.globalAlpha = 1;
    context.globalCompositeOperation = 'destination-over';
    context.fillStyle = '#ffffff';
    context.fillRect(0, 0, width, height);
  }
  const picture = await canvas.convertToBlob({ type, quality });
  canvas.width = 0;
  return { picture, width, height };
}
