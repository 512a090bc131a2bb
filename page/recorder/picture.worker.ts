import type { Rect } from '#model/geometry';
import type { PictureRequest } from './picture';

// Both are kept between pictures: touching fresh memory of this size takes longer than converting and encoding.
let pixels: ImageData | undefined;
const canvas = new OffscreenCanvas(1, 1);

/** Requests share the pixels and the canvas, so they take turns. */
let queue = Promise.resolve();

addEventListener('message', ({ data }: MessageEvent<PictureRequest>) => {
  queue = queue.then(() => answer(data));
});

async function answer({ frame, crop, id }: PictureRequest): Promise<void> {
  try {
    postMessage({ id, picture: await encode(frame, crop) });
  } catch (error) {
    postMessage({ id, failure: String(error) });
  } finally {
    frame.close();
  }
}

/** Crops a frame and encodes it as PNG. That takes up to 0.2 s, too long for the main thread. */
async function encode(frame: VideoFrame, { x, y, width, height }: Rect): Promise<Blob> {
  const { displayWidth, displayHeight } = frame;
  if (pixels?.width !== displayWidth || pixels.height !== displayHeight)
    pixels = new ImageData(displayWidth, displayHeight);
  await frame.copyTo(pixels.data, { format: 'RGBA' });

  if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
  // The pixels are read back at once, which takes twice as long on a GPU canvas.
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('No canvas to draw on.');
  context.putImageData(pixels, -x, -y);
  return canvas.convertToBlob();
}
