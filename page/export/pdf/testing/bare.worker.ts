/** The benchmark's yardstick: decoding, scaling and encoding, and nothing else. */
import { createContext, encodeCanvas, withBitmap } from '#page/drawing/canvas';

/**
 * A 1920x1080 picture limited to a width of 1200 comes out at this size: 1080 * 1200 / 1920 = 675.
 */
const size = { width: 1200, height: 675 };

addEventListener('message', async ({ data: pictures }: MessageEvent<Blob[]>) => {
  // One picture at a time, so the measured time is that of a single thread.
  for (const picture of pictures) {
    await withBitmap(picture, 'No picture.', (bitmap) => {
      const context = createContext(size);
      context.imageSmoothingQuality = 'medium';
      context.drawImage(bitmap, 0, 0, size.width, size.height);
      return encodeCanvas(context, { type: 'image/jpeg', quality: 0.8 });
    });
  }
  // Sent once, after the last picture, then the worker ends itself. Each run therefore needs a new
  // worker.
  postMessage('done');
  close();
});
