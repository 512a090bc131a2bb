import type { PictureRequest } from './picture';

/** Crops a frame and encodes it as PNG. That takes up to 0.2 s, too long for the main thread. */
addEventListener('message', async ({ data }: MessageEvent<PictureRequest>) => {
  const { frame, crop, id } = data;
  const { x, y, width, height } = crop;
  try {
    const canvas = new OffscreenCanvas(width, height);
    // The pixels are read back at once, which takes twice as long on a GPU canvas.
    const context = canvas.getContext('2d', { willReadFrequently: true });
    if (!context) throw new Error('No canvas to draw on.');
    context.drawImage(frame, x, y, width, height, 0, 0, width, height);
    frame.close();
    postMessage({ id, picture: await canvas.convertToBlob() });
  } catch (error) {
    frame.close();
    postMessage({ id, failure: String(error) });
  }
});
