import { clamp } from '#model/clamp';

/** The stretch that a cut removes, in seconds. */
export interface TrimRange {
  readonly start: number;
  readonly end: number;
}

export type Mark = keyof TrimRange;

/** Whether the range holds something, and leaves something. */
export function canTrim({ start, end }: TrimRange, duration: number): boolean {
  return start < end && (start > 0 || end < duration);
}

/** Moves a mark, which stops at the other one and at the ends of the video. */
export function moveMark(range: TrimRange, mark: Mark, time: number, duration: number): TrimRange {
  const within = clamp(time, 0, duration);
  return mark === 'start'
    ? { ...range, start: Math.min(within, range.end) }
    : { ...range, end: Math.max(within, range.start) };
}
