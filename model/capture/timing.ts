/** The delays between a press and its picture on one platform, in milliseconds. */
export interface Timing {
  /** Before the active window is queried, so that the press has moved the focus. */
  readonly focusDelayMs: number;
  /** Before each further query while the focus has not moved. */
  readonly retryDelaysMs: readonly number[];
  /** From hiding one of our windows until captured frames no longer show it. */
  readonly hideMs: number;
}

export function timingOf(platform: string, kind: 'click' | 'enter'): Timing {
  if (platform === 'linux') return { focusDelayMs: 30, retryDelaysMs: [30, 60], hideMs: 20 };
  const hideMs = 50;
  if (kind === 'enter') return { focusDelayMs: 0, retryDelaysMs: [], hideMs };
  if (platform === 'darwin') return { focusDelayMs: 100, retryDelaysMs: [], hideMs };
  return { focusDelayMs: 0, retryDelaysMs: [100, 200], hideMs };
}
