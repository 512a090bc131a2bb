import type { Size } from '#model/geometry';
import { encodeFrame } from './pictures';

const FIRST_PICTURE_MS = 5000;

/**
 * The frame that a video shows, for the caller to close. Its pixels are read only where it is drawn: let a worker do
 * that. Chromium can report "seeked" a few milliseconds before the video's first picture is usable.
 */
export async function currentFrame(video: HTMLVideoElement): Promise<VideoFrame> {
  const deadline = performance.now() + FIRST_PICTURE_MS;
  for (;;) {
    try {
      return new VideoFrame(video);
    } catch (error) {
      const isEarly = error instanceof DOMException && error.name === 'InvalidStateError';
      if (!isEarly || performance.now() > deadline) throw error;
    }
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
}

/** Encodes the frame that a video shows as a PNG, at its own size divided by `scaleFactor`. */
export async function captureVideoFrame(video: HTMLVideoElement, scaleFactor = 1): Promise<Blob> {
  // A seek under way would leave the picture empty, or at the old position.
  if (video.seeking)
    await new Promise((resolve) => video.addEventListener('seeked', resolve, { once: true }));
  if (video.videoWidth === 0) throw new Error('The video has no picture.');
  return encodeFrame(await currentFrame(video), { scaleFactor });
}

/** The size at which a video starts; a recorded window can be resized. Undefined if nothing of it can be shown. */
export async function videoSize(file: Blob): Promise<Size | undefined> {
  const src = URL.createObjectURL(file);
  const video = Object.assign(document.createElement('video'), { preload: 'metadata', src });
  try {
    await new Promise((resolve) => {
      for (const type of ['loadedmetadata', 'error']) video.addEventListener(type, resolve);
    });
    const { videoWidth: width, videoHeight: height } = video;
    return width ? { width, height } : undefined;
  } finally {
    video.removeAttribute('src');
    video.load();
    URL.revokeObjectURL(src);
  }
}
