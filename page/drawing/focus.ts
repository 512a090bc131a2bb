/** Focusing a frame and removing its focus, pictures included. `applyFocusChange` puts the result into a guide. */
import {
  withFocus,
  withFocusRemoved,
  type FocusChange,
  type FocusedFrame,
  type Refocused,
} from '#model/guide/frames/focus';
import type { ClickPoint, Frame } from '#model/guide/guide';
import type { Encoding } from './canvas';
import { pictureSize } from './pictures';
import { runPictureTask } from './pool/picture-pool';
import { renderFrameWithAnnotations, type RenderOptions } from './render-frame';

const FOCUS_ENCODING: Encoding = { type: 'image/jpeg', quality: 0.9 };

export interface FocusOptions extends RenderOptions {
  /** Of the focused picture. Absent: JPEG. */
  readonly encoding?: Encoding;
}

/** Crops a frame to the window around a click. Its present picture becomes the one to return to. */
export async function applyFocusToFrame(
  frame: Frame,
  click: ClickPoint,
  { encoding = FOCUS_ENCODING, ...options }: FocusOptions = {},
): Promise<FocusChange> {
  const input = { picture: frame.sourceImage, click, encoding };
  const { focusedImage, originalSize } = await runPictureTask(
    'cutFocusWindow',
    input,
    options.signal,
  );
  return renderChange(frame, withFocus(frame, click, originalSize, focusedImage), options);
}

/** `click` is the step's present one. `canRemoveFocus` tells whether a frame qualifies. */
export async function removeFocusFromFrame(
  frame: FocusedFrame,
  click: ClickPoint | null | undefined,
  options: RenderOptions = {},
): Promise<FocusChange> {
  const [original, focused] = await Promise.all([
    pictureSize(frame.originalImage, options.signal),
    pictureSize(frame.sourceImage, options.signal),
  ]);
  return renderChange(frame, withFocusRemoved(frame, click, { original, focused }), options);
}

async function renderChange(
  previous: Frame,
  refocused: Refocused,
  options: RenderOptions,
): Promise<FocusChange> {
  const renderedImage = await renderFrameWithAnnotations(refocused.frame, options);
  return { ...refocused, previous, renderedImage };
}
