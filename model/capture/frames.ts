import type { ClickFrame } from './records';

/** The pictures of a running recording, and which of them is shown. */
export interface FrameList {
  readonly frames: readonly ClickFrame[];
  /** Null when there are none. */
  readonly shown: number | null;
}

export const noFrames: FrameList = { frames: [], shown: null };

export function addFrame({ frames }: FrameList, frame: ClickFrame): FrameList {
  return { frames: [...frames, frame], shown: frames.length };
}

export function showFrame(list: FrameList, index: number): FrameList {
  return list.frames[index] ? { ...list, shown: index } : list;
}

export function deleteShownFrame({ frames, shown }: FrameList): FrameList {
  if (shown === null) return { frames, shown };
  const left = frames.filter((_, i) => i !== shown);
  return { frames: left, shown: left.length ? Math.min(shown, left.length - 1) : null };
}

export function changeFrame(
  list: FrameList,
  index: number,
  change: Partial<ClickFrame>,
): FrameList {
  // It would show what an edit has blurred.
  const dropped = change.frame && { labelStrip: undefined };
  const changed = (frame: ClickFrame) => ({ ...frame, ...change, ...dropped });
  return { ...list, frames: list.frames.map((f, i) => (i === index ? changed(f) : f)) };
}

/** Moves one picture; the one that was shown stays shown. */
export function moveFrame({ frames, shown }: FrameList, from: number, to: number): FrameList {
  const moved = frames[from];
  if (!moved) return { frames, shown };
  const order = frames.toSpliced(from, 1).toSpliced(to, 0, moved);
  const seen = shown === null ? undefined : frames[shown];
  return { frames: order, shown: seen ? order.indexOf(seen) : null };
}
