import type { ClickFrame, RecordingOptions } from '#model/capture/records';
import { readAllRecords, writeRecord } from '../database';
import { createVideoFile } from '../video-folder';

const megabyte = 2 ** 20;

/**
 * Stores a finished recording without a recorder, and returns its id.
 * @param fillerMegabytes what follows the video, in elements that players skip
 */
export async function storeRecording(
  options: RecordingOptions,
  frames: readonly ClickFrame[],
  video: Blob,
  fillerMegabytes = 0,
): Promise<string> {
  const id = crypto.randomUUID();
  const pictures = new Map(frames.map((frame, index) => [index, frame]));
  const outcome = { withCamera: false, hasAudio: false };
  const videoDimensions = { width: 1920, height: 1080 };
  const record = { id, ...options, ...outcome, videoDimensions, pictures: [...pictures.keys()] };
  await writeRecord(record, pictures, []);

  const stream = await (await createVideoFile(id)).createWritable();
  await stream.write(video);
  const filler = voidElement(megabyte);
  for (let written = 0; written < fillerMegabytes; written++) await stream.write(filler);
  await stream.close();
  return id;
}

/** The ids of everybody's recordings. */
export async function idsOfRecordings(): Promise<string[]> {
  return (await readAllRecords()).map(({ id }) => id);
}

/** Matroska's element for unused space, filled with random bytes. */
function voidElement(size: number): Uint8Array<ArrayBuffer> {
  const element = new Uint8Array(size);
  for (let at = 0; at < size; at += 2 ** 16)
    crypto.getRandomValues(element.subarray(at, at + 2 ** 16));
  element[0] = 0xec;
  // Eight bytes of length: a marker, and the size without this header.
  new DataView(element.buffer).setBigUint64(1, 2n ** 56n + BigInt(size - 9));
  return element;
}
