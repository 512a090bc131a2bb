/*
 * Runs sixty painted frames through a `FrameGrabber` by way of a generated track, then asks it for
 * the pictures of earlier presses. The callback records which frames counted as repeats. Each grab
 * must return the brightness shown at its press, which fails if a shared or reused buffer is
 * overwritten too early.
 */
import { expect, test } from 'vitest';
import { FrameGrabber } from './frame-grabber';

const size = { width: 64, height: 48 };

function grey(brightness: number): VideoFrame {
  const canvas = new OffscreenCanvas(size.width, size.height);
  const context = canvas.getContext('2d');
  if (!context) throw new Error('There is no canvas.');
  context.fillStyle = `rgb(${brightness} ${brightness} ${brightness})`;
  context.fillRect(0, 0, size.width, size.height);
  return new VideoFrame(canvas, { timestamp: performance.now() * 1000 });
}

function brightnessOf(frame: VideoFrame): number | undefined {
  const context = new OffscreenCanvas(1, 1).getContext('2d');
  context?.drawImage(frame, 0, 0);
  frame.close();
  return context?.getImageData(0, 0, 1, 1).data[0];
}

const pause = () => new Promise((resolve) => setTimeout(resolve, 8));

test('frames that repeat the one before are marked, and leave those around them whole', async () => {
  const track = new MediaStreamTrackGenerator({ kind: 'video' });
  const writer = track.writable.getWriter();
  const repeated: boolean[] = [];
  const grabber = new FrameGrabber(track, async (_frame, isRepeated) => {
    repeated.push(isRepeated);
  });
  const show = async (brightness: number) => {
    // The grabber's stream buffers one frame, so each write waits for its callback; a faster
    // writer could lose frames.
    const count = repeated.length;
    await writer.write(grey(brightness));
    await expect.poll(() => repeated.length, { interval: 2 }).toBe(count + 1);
  };

  // More than are kept, so that buffers are used again.
  const shown = Array.from({ length: 60 }, (_, index) => 10 + 40 * Math.floor(index / 12));
  const presses: { readonly at: number; readonly brightness: number }[] = [];
  for (const brightness of shown) {
    await show(brightness);
    // The time of a frame is known to a few milliseconds.
    await pause();
    presses.push({ at: performance.now(), brightness });
    await pause();
  }
  // Brightness changes every 12 frames, so only indices 0, 12, 24, 36 and 48 are not repeats.
  expect(repeated).toEqual(shown.map((brightness, index) => brightness === shown[index - 1]));

  // Up to 30 frames of this size are kept, which covers these 23 presses. The last one is left
  // out, as no frame follows it.
  for (const { at, brightness } of presses.slice(-24, -1)) {
    const frame = await grabber.grab({ pressedAt: at, overlays: [] });
    expect(brightnessOf(frame)).toBe(brightness);
  }
  grabber.close();
  track.stop();
});
