import { ownFile } from '#page/drawing/own-copy';

const type = 'video/webm';

/** Returns the file of a video in any form that older records use, or undefined. */
export async function ensureVideoBlob(video: unknown, index: number): Promise<File | undefined> {
  if (video instanceof File) return video;
  if (video instanceof Blob) return ownFile(video, nameOf({}, index), video.type || type);
  return videoFromBytes(video, index);
}

/** Returns the file of a video that an older record or guide file holds as bytes, or undefined. */
export function videoFromBytes(video: unknown, index: number): File | undefined {
  const bare = bytesOf(video);
  if (bare) return new File([bare], nameOf({}, index), { type });
  if (typeof video !== 'object' || video === null || !('bufferData' in video)) return undefined;
  const bytes = bytesOf(video.bufferData);
  const named = 'type' in video && typeof video.type === 'string' && video.type;
  return bytes && new File([bytes], nameOf(video, index), { type: named || type });
}

function nameOf(video: object, index: number): string {
  const { name, originalName } = { name: '', originalName: '', ...video };
  return name || originalName || `video_${index}.webm`;
}

function bytesOf(value: unknown): Uint8Array<ArrayBuffer> | undefined {
  if (value instanceof ArrayBuffer) return new Uint8Array(value);
  if (value instanceof Uint8Array) return new Uint8Array(value);
  if (Array.isArray(value)) return Uint8Array.from(value);
  return undefined;
}
