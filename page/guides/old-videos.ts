/** The file of a video in one of the forms that older records and files keep, or undefined. */
export function ensureVideoBlob(video: unknown, index: number): File | undefined {
  if (video instanceof File) return video;
  const type = 'video/webm';
  if (video instanceof Blob)
    return new File([video], nameOf({}, index), { type: video.type || type });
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
