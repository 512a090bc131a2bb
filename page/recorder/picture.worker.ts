import type { PictureRequest } from './picture';

/** Cuts a frame and makes a PNG of it, which takes up to 0.2 s, away from the page that draws the panel. */
addEventListener('message', async ({ data }: MessageEvent<PictureRequest>) => {
  const { frame, crop, id } = data;
  const { x, y, width, height } = crop;
  try {
    const canvas = new OffscreenCanvas(width, height);
    // The picture is read back at once: drawn by the graphics card it would take twice as long.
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
