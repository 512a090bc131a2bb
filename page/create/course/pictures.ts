/** The two sizes in which the pictures of a recording or a video are encoded. */
import type { EncodedPicture } from '#page/drawing/canvas';
import { compressImage, transformPicture } from '#page/drawing/pictures';
import { usesEmbeddedAiService } from '#page/outside/ai';

const KEPT = {
  maxWidth: 1920,
  quality: 0.85,
  type: 'image/jpeg',
  failureMessage: 'Failed to load image for compression.',
} as const;
const AI_COPY_WIDTH = 1024;
export const AI_COPY_QUALITY = 0.7;

/** The JPEG that a guide keeps of a picture, with its size. */
export function keptPicture(picture: Blob, signal: AbortSignal): Promise<EncodedPicture> {
  return transformPicture(picture, KEPT, signal);
}

/** What the AI service is sent of a picture. The embedded one reads labels from the pixels, so it gets `kept`. */
export async function aiCopy(
  { original, kept }: { readonly original: Blob; readonly kept: Blob },
  signal: AbortSignal,
  quality = AI_COPY_QUALITY,
): Promise<Blob> {
  if (usesEmbeddedAiService()) return kept;
  return compressImage(original, { maxWidth: AI_COPY_WIDTH, quality, format: 'jpeg' }, signal);
}

/** Long recordings are sent in a lower quality. */
export function getCompressionQuality(frameCount: number): number {
  if (frameCount > 75) return 0.5;
  return frameCount > 50 ? 0.6 : AI_COPY_QUALITY;
}
