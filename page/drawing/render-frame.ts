import type { Frame } from '#model/guide/guide';
import { OFFSCREEN_BADGE } from './annotations/draw';
import type { BadgeStyle } from './annotations/shapes';
import { runPictureTask } from './pool/picture-pool';

export interface RenderOptions {
  readonly signal?: AbortSignal;
  /** The image editor saves its pictures with `EDITOR_BADGE`. */
  readonly badge?: BadgeStyle;
  /** Draws the editor's click marker too, for a picture that leaves the guide. */
  readonly withClickMarker?: boolean;
}

/** A frame as a PNG, with all annotations but the click marker. A broken embedded picture is left out. */
export function renderFrameWithAnnotations(
  frame: Frame,
  { signal, badge = OFFSCREEN_BADGE, withClickMarker }: RenderOptions = {},
): Promise<Blob> {
  const annotations = frame.annotations.filter(
    ({ type }) => withClickMarker || type !== 'clickPoint',
  );
  return runPictureTask('render', { sourceImage: frame.sourceImage, annotations, badge }, signal);
}
