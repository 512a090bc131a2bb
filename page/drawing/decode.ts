/** Decoding that needs the page: a worker has no image element, and so cannot read SVG. */
import { urlOf } from './blob-url';
import { createContext, encodeCanvas } from './canvas';

/** Loads a picture whose pixels can be read back. */
export function loadImageFromUrl(url: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const image = new Image();
    image.crossOrigin = 'anonymous';
    image.addEventListener('load', () => resolve(image));
    // The message leaves the address out: a data URL is the picture itself.
    image.addEventListener('error', () => reject(new Error('Failed to load image.')));
    image.src = url;
  });
}

/** Decodes a picture of any type for drawing on the page. `close()` frees its pixels. */
export async function decodePicture(picture: Blob): Promise<ImageBitmap> {
  return createImageBitmap(await rasterizeSvg(picture));
}

export function isSvg(value: unknown): value is Blob {
  return value instanceof Blob && value.type.startsWith('image/svg+xml');
}

/**
 * An SVG as a PNG of its own size, or enlarged until its longer side has `minSide` pixels. Any other picture is
 * returned as it is, and so is a broken SVG: it then fails where it is decoded, like every broken picture.
 */
export async function rasterizeSvg(picture: Blob, minSide = 0): Promise<Blob> {
  if (!isSvg(picture)) return picture;
  try {
    const image = await loadImageFromUrl(urlOf(picture));
    const scale = Math.max(1, minSide / Math.max(image.width, image.height));
    const context = createContext({ width: image.width * scale, height: image.height * scale });
    context.drawImage(image, 0, 0, context.canvas.width, context.canvas.height);
    return (await encodeCanvas(context)).picture;
  } catch (error) {
    console.warn('An SVG picture cannot be drawn', error);
    return picture;
  }
}
