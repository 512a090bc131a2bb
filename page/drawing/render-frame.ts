import type { Frame } from '#model/guide/guide';
import { OFFSCREEN_BADGE } from './annotations/draw';
import type { BadgeStyle } from './annotations/shapes';
import { runPictureTask } from './pool/picture-pool';

export interface RenderOptions {
  readonly signal?: AbortSignal;
  /** The image editor saves its pictures with `EDITOR_BADGE`. */
  readonly badge?: BadgeStyle;
}

/** A frame as a PNG, with all annotations but the click marker. A broken embedded picture is left out. */
export function renderFrameWithAnnotations(
  { sourceImage, annotations }: Frame,
  { signal, badge = OFFSCREEN_BADGE }: RenderOptions = {},
): Promise<Blob> {
  return runPictureTask('render', { sourceImage, annotations, badge }, signal);
}
