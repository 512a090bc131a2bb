/** Scaling, cropping, marking and encoding of pictures. All of it runs in workers. */
import type { Size } from '#model/geometry';
import type { ClickPoint } from '#model/guide/guide';
import type { EncodedPicture } from './canvas';
import { runPictureTask } from './pool/picture-pool';
import type { Transform } from './tasks/transform';

export interface CompressOptions {
  readonly maxWidth?: number;
  readonly quality?: number;
  /** "auto" keeps a PNG a PNG, and makes a JPEG of anything else. */
  readonly format?: 'auto' | 'jpeg' | 'png' | 'webp';
}

const DEFAULT_MAX_WIDTH = 1280;
const DEFAULT_QUALITY = 0.8;

/** Marks, crops, scales and encodes in one pass, which is much faster than one call for each. */
export function transformPicture(
  picture: Blob,
  options: Transform,
  signal?: AbortSignal,
): Promise<EncodedPicture> {
  return runPictureTask('transform', { ...options, picture }, signal);
}

/** Encodes a frame of a video as a PNG, at its own size divided by `scaleFactor`, and closes it. */
export async function encodeFrame(
  frame: VideoFrame,
  {
    scaleFactor = 1,
    signal,
  }: { readonly scaleFactor?: number; readonly signal?: AbortSignal } = {},
): Promise<Blob> {
  try {
    return (await runPictureTask('encodeFrame', { frame, scaleFactor }, signal)).picture;
  } finally {
    frame.close();
  }
}

export function pictureSize(picture: Blob, signal?: AbortSignal): Promise<Size> {
  return runPictureTask('measure', { picture }, signal);
}

/** Scales a picture down to a width, and encodes it again even if it was narrow enough. */
export async function compressImage(
  picture: Blob,
  {
    maxWidth = DEFAULT_MAX_WIDTH,
    quality = DEFAULT_QUALITY,
    format = 'auto',
  }: CompressOptions = {},
  signal?: AbortSignal,
): Promise<Blob> {
  const automatic = picture.type === 'image/png' ? 'png' : 'jpeg';
  const options: Transform = {
    maxWidth,
    quality,
    type: `image/${format === 'auto' ? automatic : format}`,
    failureMessage: 'Failed to load image for compression.',
  };
  return (await transformPicture(picture, options, signal)).picture;
}

/** A PNG of the same size with the click marker. */
export async function renderImageWithClickPoint(
  picture: Blob,
  clickPoint: ClickPoint,
  signal?: AbortSignal,
): Promise<Blob> {
  const failureMessage = 'Failed to load image for click point rendering.';
  return (await transformPicture(picture, { clickPoint, failureMessage }, signal)).picture;
}

/** A PNG of the same size with a play button. */
export async function renderImageWithPlayIcon(picture: Blob, signal?: AbortSignal): Promise<Blob> {
  const failureMessage = 'Failed to load image for play icon rendering: it could not be decoded.';
  return (await transformPicture(picture, { playIcon: true, failureMessage }, signal)).picture;
}
