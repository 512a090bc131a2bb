/** The pages' half of `bench/record/generation.bench.ts`, injected into the running program. Times are milliseconds. */
import { paint } from '#page/drawing/testing/pixels';
import { desktop } from '#page/outside/desktop';
import { storeRecording } from '#page/outside/recordings/testing/store-recording';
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

/** Stores a recording with this many pictures, and a video that begins with the given bytes. Returns its id. */
export async function prepareRecording(
  userId: string,
  count: number,
  video: readonly number[],
  fillerMegabytes: number,
): Promise<string> {
  const frame = await screenshot();
  const clickFrames = Array.from({ length: count }, () => ({
    ...size,
    frame,
    clickPoint: { x: 500, y: 500 },
  }));
  const options = { userId, language: 'en-GB', noAiDescriptions: false };
  return storeRecording(
    { ...options, withAudio: false, autoFocus: false },
    clickFrames,
    new Blob([new Uint8Array(video)]),
    fillerMegabytes,
  );
}

/** In the recording window: hands the recording over, as "Finish" does. Returns the time. */
export function sendRecording(id: string): number {
  desktop.sendRecordingComplete(id);
  return Date.now();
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
