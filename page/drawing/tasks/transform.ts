import type { Rect, Size } from '#model/geometry';
import type { ClickPoint } from '#model/guide/guide';
import {
  createContext,
  encodeCanvas,
  withBitmap,
  type EncodedPicture,
  type Encoding,
} from '../canvas';
import { drawClickMarker, drawPlayIcon } from '../markers';

/** Done in this order: marker and icon, crop, scaling, edge, encoding. */
export interface Transform extends Encoding {
  readonly clickPoint?: ClickPoint | null;
  readonly playIcon?: boolean;
  /** In pixels of the picture. What lies outside the picture is transparent. */
  readonly crop?: Rect;
  /** The exact size of the result, whatever its proportions. */
  readonly size?: Size;
  /** Limits that keep the proportions, and never enlarge. */
  readonly maxWidth?: number;
  readonly maxHeight?: number;
  /** Paints the outermost pixels of the result, which sets a white picture off from a white page. */
  readonly edgeColor?: string;
  /** The message of the error when the picture cannot be decoded. */
  readonly failureMessage?: string;
}

const DEFAULT_FAILURE = 'Failed to load image.';

export function transform({
  picture,
  failureMessage = DEFAULT_FAILURE,
  ...options
}: Transform & { readonly picture: Blob }): Promise<EncodedPicture> {
  return withBitmap(picture, failureMessage, (bitmap) => transformBitmap(bitmap, options));
}

export function transformBitmap(bitmap: ImageBitmap, options: Transform): Promise<EncodedPicture> {
  const source = options.crop
    ? wholePixels(options.crop)
    : { x: 0, y: 0, width: bitmap.width, height: bitmap.height };
  const context = createContext(options.size ?? fitWithin(source, options));
  const { width, height } = context.canvas;
  // Without scaling, smoothing would only smear a crop whose corner lies between two pixels.
  context.imageSmoothingEnabled = width !== source.width || height !== source.height;
  context.imageSmoothingQuality = 'medium';
  context.scale(width / source.width, height / source.height);
  context.translate(-source.x, -source.y);
  context.drawImage(bitmap, 0, 0);
  if (options.clickPoint) drawClickMarker(context, bitmap, options.clickPoint);
  if (options.playIcon) drawPlayIcon(context, bitmap);
  if (options.edgeColor) {
    context.resetTransform();
    context.strokeStyle = options.edgeColor;
    context.lineWidth = 1;
    context.strokeRect(0.5, 0.5, width - 1, height - 1);
  }
  return encodeCanvas(context, options);
}

export function encodeFrame({
  frame,
  scaleFactor,
}: {
  readonly frame: VideoFrame;
  readonly scaleFactor: number;
}): Promise<EncodedPicture> {
  const context = createContext({
    width: frame.displayWidth / scaleFactor,
    height: frame.displayHeight / scaleFactor,
  });
  context.imageSmoothingQuality = 'high';
  context.drawImage(frame, 0, 0, context.canvas.width, context.canvas.height);
  frame.close();
  return encodeCanvas(context);
}

export function measure({ picture }: { readonly picture: Blob }): Promise<Size> {
  return withBitmap(picture, DEFAULT_FAILURE, ({ width, height }) => ({ width, height }));
}

function wholePixels({ x, y, width, height }: Rect): Rect {
  return { x, y, width: Math.max(1, Math.floor(width)), height: Math.max(1, Math.floor(height)) };
}

function fitWithin(size: Size, { maxWidth = Infinity, maxHeight = Infinity }: Transform): Size {
  const { width, height } = size;
  if (width <= maxWidth && height <= maxHeight) return size;
  return maxWidth / width <= maxHeight / height
    ? { width: maxWidth, height: (height * maxWidth) / width }
    : { width: (width * maxHeight) / height, height: maxHeight };
}
