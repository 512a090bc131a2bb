/** How long a system needs, in milliseconds, from a press to its picture. */
export interface Timing {
  /** The recording window is concealed before the press is judged, not once it is accepted. */
  readonly concealFirst: boolean;
  /** "prepare-capture" goes out this long after the press; undefined: never. */
  readonly prepare?: number;
  /** Until the active window is asked for, so that the press has moved the keyboard to it. */
  readonly settle: number;
  /** Waits before asking again while the press has not yet moved the keyboard. */
  readonly retries: readonly number[];
  /** From acceptance to "global-click", so that the recording window has left the screen. */
  readonly send: number;
}

/**
 * A click takes effect when its button is let go, about 70 ms after the press. On X11 a window leaves the
 * screen within 10 ms, so the state before the click can still be had; the other systems fade.
 */
export function timingOf(platform: string, kind: 'click' | 'enter'): Timing {
  if (platform === 'linux') return { concealFirst: true, settle: 30, retries: [30, 60], send: 0 };
  if (kind === 'enter') return { concealFirst: false, settle: 0, retries: [], send: 50 };
  if (platform === 'darwin')
    return { concealFirst: true, prepare: 80, settle: 100, retries: [], send: 100 };
  return { concealFirst: false, settle: 0, retries: [100, 200], send: 100 };
}
