/**
 * Chooses the pixels of a step's picture. The base is the last frame before the press, since many programs react
 * as soon as a button or key goes down. That frame still shows our own overlays (the recording window, a ripple),
 * so their areas are patched from the first later frame in which they are gone.
 */
import type { Overlay, PressMoment } from '#model/capture/records';
import {
  hasOutline,
  hasShadow,
  haveSameLayout,
  keepsDetail,
  sampleArea,
  sampleBorder,
  sampleSurroundings,
  similarity,
  uniformity,
  type FrameCopy,
  type Patch,
} from './frame-pixels';
import { rippleLingerMs, showsRipple } from './ripple-trace';

/**
 * - `final`: later frames cannot improve the choice.
 * - `plausible`: correct if the screen is still, in which case no further frame may arrive.
 * - `doubtful`: the picture probably shows an overlay or an unpainted area.
 */
export type Confidence = 'final' | 'plausible' | 'doubtful';

export interface FrameChoice {
  readonly base: FrameCopy;
  readonly patches: readonly Patch[];
  readonly confidence: Confidence;
}

/** An area counts as blank, or as unchanged, when this share of its samples agree. */
const mostSamples = 0.9;
/** By how much more of the surroundings must be as before the press for an older picture of an area to be better. */
const minBetterSurroundings = 0.02;
/** A program can leave an uncovered area unpainted for this many frames. */
const repaintFrames = 2;
/** On a busy machine a closed ripple leaves its circle or a blank square behind. They are looked for this long. */
const rippleTraceMs = 3000;

/**
 * Returns the best choice among the frames so far, or undefined when there are none.
 * @param frames oldest first
 * @param previousPressAt when the press of the previous step happened
 * @param uncovered the last frame from when the recording window was concealed for the previous step
 */
export function chooseFrames(
  frames: readonly FrameCopy[],
  { pressedAt, overlays }: PressMoment,
  previousPressAt = -Infinity,
  uncovered?: FrameCopy,
): FrameChoice | undefined {
  const before = frames.findLast(({ capturedAt }) => capturedAt < pressedAt);
  const after = frames.find(({ capturedAt }) => capturedAt >= pressedAt);
  // After a stall of the stream, a frame that is slightly late beats one that shows the previous step.
  const base = before && before.capturedAt > previousPressAt ? before : (after ?? before);
  if (!base) return undefined;

  const comparable = frames.filter((frame) => haveSameLayout(frame, base));
  const patches = overlays
    .filter((overlay) => mayShow(base, overlay))
    .map((overlay) => {
      const { area, areaWithShadow } = overlay;
      const later = choosePatch(comparable, base, overlay);
      const choice = { ...later, source: betterSource(base, overlay, later, uncovered) };
      // Beside the overlay, the source can already show the reaction to the press.
      const isShaded = areaWithShadow && hasShadow(base, choice.source, area);
      return { ...choice, area: isShaded ? areaWithShadow : area };
    });
  // Frames arrive in order: until one from after the press is here, a better base may be on its way.
  const confidences = [after ? 'final' : 'plausible', ...patches.map((patch) => patch.confidence)];
  const confidence = (['doubtful', 'plausible'] as const).find((low) => confidences.includes(low));
  return { base, patches, confidence: confidence ?? 'final' };
}

function mayShow(frame: FrameCopy, overlay: Overlay): boolean {
  const { kind, area, shownAt, goneAt } = overlay;
  if (frame.capturedAt < shownAt) return false;
  if (kind === 'window') return true;
  const goneForMs = frame.capturedAt - goneAt;
  if (goneForMs < rippleLingerMs) return true;
  if (goneForMs >= rippleTraceMs) return false;
  return isObscured(frame, frame, overlay) || showsRipple(frame, area);
}

interface PatchSource {
  readonly source: FrameCopy;
  readonly confidence: Confidence;
}

function choosePatch(frames: readonly FrameCopy[], base: FrameCopy, overlay: Overlay): PatchSource {
  const { area } = overlay;
  const earliest = Math.max(base.capturedAt, overlay.goneAt);
  const [first, ...later] = frames.filter(
    (frame) => frame.capturedAt >= earliest && !isObscured(frame, base, overlay),
  );
  if (!first) return { source: frames.at(-1) ?? base, confidence: 'doubtful' };

  // A ripple is close to the action, where a later frame would soon show the reaction to the press.
  if (overlay.kind === 'ripple') {
    const clear = [first, ...later].find((frame) => !showsRipple(frame, area));
    // A circle that never goes may be the program's own.
    return { source: clear ?? first, confidence: clear ? 'final' : 'plausible' };
  }

  // An unpainted area can have the colour of its surroundings. Only the next frames tell.
  const painted = [first, ...later.slice(0, repaintFrames)].find(
    (frame) => uniformity(sampleArea(frame, area)) < 1,
  );
  const isFinal = painted || later.length >= repaintFrames;
  return { source: painted ?? first, confidence: isFinal ? 'final' : 'plausible' };
}

/**
 * A program can open or close a dialog under the recording window before that has gone. Then the surroundings have
 * changed too, and what was there at the previous step can be closer to the truth.
 */
function betterSource(
  base: FrameCopy,
  { kind, area }: Overlay,
  { source, confidence }: PatchSource,
  uncovered: FrameCopy | undefined,
): FrameCopy {
  if (kind !== 'window' || !uncovered || !haveSameLayout(uncovered, base)) return source;
  if (confidence === 'doubtful') return uncovered;
  const before = sampleSurroundings(base, area);
  const likeness = (frame: FrameCopy) => similarity(before, sampleSurroundings(frame, area));
  return likeness(uncovered) - likeness(source) >= minBetterSurroundings ? uncovered : source;
}

/** Whether the overlay is still there, or has left a blank rectangle that the program below has yet to paint. */
function isObscured(frame: FrameCopy, base: FrameCopy, { kind, area }: Overlay): boolean {
  // Without a compositor the window's pixels stay until the program has painted over them, which it does in parts.
  // Some systems leave the window out of all frames, and then every detail is the program's own.
  if (kind === 'window' && hasOutline(base, area) && keepsDetail(frame, base, area)) return true;
  if (!hasOutline(frame, area)) return false;
  const samples = sampleArea(frame, area);
  if (uniformity(samples) >= mostSamples) return true;
  // A ripple is translucent, so its area looks much the same without it.
  if (kind !== 'window') return false;
  // The camera, a new picture or a flash changes what the window shows, but not its border.
  return similarity(sampleBorder(frame, area), sampleBorder(base, area)) >= mostSamples;
}
