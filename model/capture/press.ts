import { contains, type Point, type Rect } from '../geometry';

/** The state of a recording when a press arrives. */
export interface CaptureState {
  /** Logical bounds of the program's windows that are on the screen, concealed ones included. */
  readonly ownWindows: readonly Rect[];
  /** One of the app's windows has the focus. */
  readonly ownFocus: boolean;
  readonly shiftHeld: boolean;
  readonly paused: boolean;
  /** The recording page has reported its source, and the source was found. */
  readonly tracking: boolean;
  readonly editorOpen: boolean;
  /** The `pressedAt` of the last accepted press. */
  readonly lastAccepted: number;
}

/** Why a press makes no picture. */
export type Refusal = 'own window' | 'not capturing' | 'editor open' | 'too soon';

/** Refusals that happen all the time and are not worth a line in the log. */
export const silentRefusals: ReadonlySet<Refusal> = new Set(['not capturing', 'too soon']);

/** Accepted presses are at least this far apart. */
const minIntervalMs = 400;

/** Applies the filters for a mouse press in order, and returns the first refusal. */
export function refuseClick(
  at: Point,
  pressedAt: number,
  state: CaptureState,
): Refusal | undefined {
  if (state.ownWindows.some((bounds) => contains(bounds, at))) return 'own window';
  if (!capturing(state)) return 'not capturing';
  if (state.editorOpen) return 'editor open';
  return tooSoon(pressedAt, state);
}

/** Enter acts on the focused window, so the pointer position does not matter. */
export function refuseEnter(pressedAt: number, state: CaptureState): Refusal | undefined {
  if (state.ownFocus) return 'own window';
  if (!capturing(state)) return 'not capturing';
  return tooSoon(pressedAt, state);
}

const capturing = (state: CaptureState) => state.tracking && !state.paused && !state.shiftHeld;

const tooSoon = (pressedAt: number, state: CaptureState) =>
  pressedAt - state.lastAccepted < minIntervalMs ? 'too soon' : undefined;
