/** The pages' half of `bench/record/generation.bench.ts`, injected into the running program. Times are milliseconds. */
import { paint } from '#page/drawing/testing/pixels';
import { desktop } from '#page/outside/desktop';
import { timed, type Timing } from '#page/ui/testing/timed';

const size = { width: 1920, height: 1080 };
/** As many as the picture pool has. */
const workerCount = Math.max(1, Math.min(4, navigator.hardwareConcurrency - 1));

function screenshot(): Promise<Blob> {
  return paint(size.width, size.height, 'white', (context) => {
    context.font = '15px sans-serif';
    context.fillStyle = '#234';
    for (let y = 20; y < size.height; y += 44) {
      context.fillText(`Order ${y * 7919} has been shipped. `.repeat(6), y % 90, y);
    }
  });
}

/** In the recording window: hands over a recording with this many pictures. */
export async function sendRecording(userId: string, count: number): Promise<void> {
  const picture = await (await screenshot()).bytes();
  const clickFrames = Array.from({ length: count }, () => ({
    ...size,
    frame: picture.slice(),
    clickPoint: { x: 500, y: 500 },
  }));
  const file = { buffer: new Uint8Array(1_000_000), name: 'take.webm', type: 'video/webm' };
  const result = { file, clickFrames, clickCount: count, videoDimensions: size, transcript: '' };
  void desktop.sendRecordingComplete({
    result: { ...result, withCamera: false, hasAudio: false },
    userId,
    language: 'en-GB',
    noAiDescriptions: false,
    withAudio: false,
    autoFocus: false,
  });
}

/** In the main window: from the arrival of the next recording until the editor begins to load its guide. */
export async function timeGeneration(): Promise<Timing> {
  await new Promise((resolve) => desktop.onProcessRecording(resolve));
  const isStored = () => document.querySelector('[data-view="loading"], [data-view="viewer"]');
  return timed(async () => {
    while (!isStored()) await new Promise((resolve) => setTimeout(resolve, 5));
  });
}

const bareWorker = `onmessage = async ({ data: { picture, count } }) => {
  for (let index = 0; index < count; index++) {
    for (const [width, height, quality] of [[1920, 1080, 0.85], [1024, 576, 0.5]]) {
      const bitmap = await createImageBitmap(picture);
      const canvas = new OffscreenCanvas(width, height);
      canvas.getContext('2d').drawImage(bitmap, 0, 0, width, height);
      bitmap.close();
      await canvas.convertToBlob({ type: 'image/jpeg', quality });
    }
  }
  postMessage('done');
};`;

/** The yardstick: only decoding and encoding, in both sizes. */
export async function timeBareEncoding(count: number): Promise<Timing> {
  const share = { picture: await screenshot(), count: count / workerCount };
  const url = URL.createObjectURL(new Blob([bareWorker], { type: 'text/javascript' }));
  async function work(): Promise<void> {
    const worker = new Worker(url);
    worker.postMessage(share, []);
    await new Promise((resolve) => worker.addEventListener('message', resolve));
    worker.terminate();
  }
  return timed(() => Promise.all(Array.from({ length: workerCount }, work)));
}
