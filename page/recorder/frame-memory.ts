import type { FrameCopy } from './frame-pixels';

/** How far back frames are kept, in milliseconds. The desktop process knows where the pointer was for as long. */
const reachMs = 20_000;

/**
 * Chooses the frame to forget when there is no room for another one: the gaps between the others grow with their age,
 * so that a few frames reach far back.
 * @param frames oldest first
 */
export function leastNeeded(frames: readonly FrameCopy[], now: number): FrameCopy | undefined {
  const [oldest, ...others] = frames;
  if (!oldest || others.length < 2 || now - oldest.capturedAt > reachMs) return oldest;
  const gapAround = (index: number) =>
    ((frames[index + 1]?.capturedAt ?? now) - (frames[index - 1]?.capturedAt ?? 0)) /
    (now - (frames[index]?.capturedAt ?? 0));
  const candidates = others
    .slice(0, -1)
    .map((frame, index) => ({ frame, gap: gapAround(index + 1) }));
  return candidates.reduce((best, other) => (other.gap < best.gap ? other : best)).frame;
}
