/** Takes pictures of a video at even times. */
import type { Size } from '#model/geometry';
import { encodeFrame } from '#page/drawing/pictures';
import { currentFrame } from '#page/drawing/video-frame';

export interface ExtractedFrames extends Size {
  /** PNG pictures of the video's own size. */
  readonly frames: readonly Blob[];
}

const TIMEOUT_MS = 120_000;
const MIN_INTERVAL_SECONDS = 0.1;
const PAST_ANY_END = 1e101;

const TIMED_OUT =
  'Se agotó el tiempo de espera al procesar el video. El archivo puede ser demasiado grande o estar corrupto.';
const NO_DURATION = 'No se pudo determinar una duración válida para el video.';
const NOT_PLAYABLE =
  'Error al cargar el archivo de video. Puede estar corrupto o en un formato no compatible.';

/** Chromium lacks the video's codec, or can read nothing of the file. */
export class UnsupportedVideo extends Error {}

/** Always `count` times: a very short video repeats its end. */
export function frameTimes(duration: number, count: number): number[] {
  const interval = Math.max(MIN_INTERVAL_SECONDS, duration / count);
  return Array.from({ length: count }, (_, index) => Math.min(index * interval, duration));
}

export async function extractFrames(
  file: Blob,
  count: number,
  signal: AbortSignal,
): Promise<ExtractedFrames> {
  const failure = new AbortController();
  const stop = AbortSignal.any([signal, failure.signal]);
  const timer = setTimeout(() => failure.abort(new Error(TIMED_OUT)), TIMEOUT_MS);
  const url = URL.createObjectURL(file);
  const video = Object.assign(document.createElement('video'), {
    muted: true,
    preload: 'metadata',
    src: url,
  });
  video.addEventListener('error', () => {
    const isUnsupported = video.error?.code === MediaError.MEDIA_ERR_SRC_NOT_SUPPORTED;
    failure.abort(new (isUnsupported ? UnsupportedVideo : Error)(NOT_PLAYABLE));
  });
  try {
    return await takeFrames(video, count, stop);
  } finally {
    clearTimeout(timer);
    failure.abort();
    // Frees the decoder now, and not at the next garbage collection.
    video.removeAttribute('src');
    video.load();
    URL.revokeObjectURL(url);
  }
}

async function takeFrames(
  video: HTMLVideoElement,
  count: number,
  signal: AbortSignal,
): Promise<ExtractedFrames> {
  await nextEvent(video, 'loadedmetadata', signal);
  const { videoWidth: width, videoHeight: height } = video;
  // A file with sound alone, or with a video codec that Chromium lacks, loads without an error.
  if (width === 0) throw new UnsupportedVideo(NOT_PLAYABLE);
  // Recordings have no duration in their header: it is known once their end has been read.
  if (!Number.isFinite(video.duration)) await seek(video, PAST_ANY_END, signal);
  if (!Number.isFinite(video.duration) || video.duration <= 0) throw new Error(NO_DURATION);

  const frames: Promise<Blob>[] = [];
  for (const time of frameTimes(video.duration, count)) {
    await seek(video, time, signal);
    // Each picture is encoded while the next is sought. No more wait, for they are large.
    await frames.at(-2);
    const picture = encodeFrame(await currentFrame(video), { signal });
    // Its failure is thrown where it is awaited, unless the extraction has failed before.
    void Promise.allSettled([picture]);
    frames.push(picture);
  }
  return { frames: await Promise.all(frames), width, height };
}

function seek(video: HTMLVideoElement, time: number, signal: AbortSignal): Promise<void> {
  video.currentTime = time;
  return nextEvent(video, 'seeked', signal);
}

function nextEvent(video: HTMLVideoElement, type: string, signal: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    signal.throwIfAborted();
    signal.addEventListener('abort', () => reject(signal.reason));
    video.addEventListener(type, () => resolve(), { once: true, signal });
  });
}
