import type { RecordingResult } from '#model/capture/records';
import { desktop } from '#page/outside/desktop';
import { Delivery } from '../panel/delivery';

const size = { width: 1920, height: 1080 };

let result: RecordingResult | undefined;

/** Builds a recording of text pictures and a video of random bytes. Returns the bytes of one picture. */
export async function prepare(pictures: number, videoMegabytes: number): Promise<number> {
  const canvas = new OffscreenCanvas(size.width, size.height);
  const context = canvas.getContext('2d');
  if (!context) throw new Error('No canvas context');
  for (let y = 20; y < size.height; y += 20)
    for (let x = 0; x < size.width; x += 320) context.fillText(crypto.randomUUID(), x, y);
  const png = await (await canvas.convertToBlob()).bytes();
  const chunk = new Blob([crypto.getRandomValues(new Uint8Array(2 ** 16))]);
  const chunks = Array.from({ length: videoMegabytes * 16 }, () => chunk);
  result = {
    file: new File(chunks, 'recording.webm', { type: 'video/webm' }),
    transcript: '',
    clickFrames: Array.from({ length: pictures }, () => ({ frame: new Blob([png]), ...size })),
    clickCount: pictures,
    videoDimensions: size,
    withCamera: false,
    hasAudio: false,
  };
  return png.length;
}

/** Starts sending it as "Finish" does, which closes this window. Returns the time of the start. */
export async function deliver(): Promise<number> {
  const config = await desktop.getRecorderConfig();
  if (!config || !result) throw new Error('There is no recording');
  void new Delivery().handleRecordingComplete(result, config);
  return Date.now();
}
