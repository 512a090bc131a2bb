import { contains, type Point, type Rect } from '../geometry';

/** What a recording knows when a press arrives. */
export interface CaptureState {
  /** Logical bounds of the program's windows that are on the screen, concealed ones included. */
  readonly ownWindows: readonly Rect[];
  /** A window of the program has the keyboard. */
  readonly ownFocus: boolean;
  readonly shiftHeld: boolean;
  readonly paused: boolean;
  /** The recording page has said what it records, and the source was found. */
  readonly tracking: boolean;
  readonly editorOpen: boolean;
  /** When the last accepted press arrived, in milliseconds. */
  readonly lastAccepted: number;
}

/** Why a press makes no picture. */
export type Refusal = 'own window' | 'not capturing' | 'editor open' | 'too soon';

/** Refusals that happen all the time and are not worth a line in the log. */
export const silent: ReadonlySet<Refusal> = new Set(['not capturing', 'too soon']);

/** Pictures are at least this far apart, in milliseconds. */
const leastGap = 400;

/** The filters of a mouse press, in their order: the first that refuses decides. */
export function refuseClick(at: Point, arrived: number, state: CaptureState): Refusal | undefined {
  if (state.ownWindows.some((bounds) => contains(bounds, at))) return 'own window';
  if (!capturing(state)) return 'not capturing';
  if (state.editorOpen) return 'editor open';
  return tooSoon(arrived, state);
}

/** Enter acts on what has the keyboard, so the place of the mouse pointer does not matter. */
export function refuseEnter(arrived: number, state: CaptureState): Refusal | undefined {
  if (state.ownFocus) return 'own window';
  if (!capturing(state)) return 'not capturing';
  return tooSoon(arrived, state);
}

const capturing = (state: CaptureState) => state.tracking && !state.paused && !state.shiftHeld;

const tooSoon = (arrived: number, state: CaptureState) =>
  arrived - state.lastAccepted < leastGap ? 'too soon' : undefined;
