/** The times that the gallery and the player show. */
import type { TrimRange } from './trim-range';

const twoDigits = (value: number) => String(Math.floor(value)).padStart(2, '0');

/** A position in a video, to a tenth of a second: "01:05.3". */
export function formatTime(seconds: number | undefined): string {
  const time = seconds !== undefined && Number.isFinite(seconds) ? Math.max(0, seconds) : 0;
  return `${twoDigits(time / 60)}:${twoDigits(time % 60)}.${Math.floor((time * 10) % 10)}`;
}

/** The length of a video, "1:05", or undefined if its file does not state one. */
export function formatDuration(seconds: number): string | undefined {
  if (!Number.isFinite(seconds) || seconds <= 0) return undefined;
  return `${Math.floor(seconds / 60)}:${twoDigits(seconds % 60)}`;
}

/** A part of a video, "0:02 – 0:08", to a tenth of a second if it lies within one. */
export function formatStretch({ start, end }: TrimRange): string {
  const isWithinSecond = Math.floor(start) === Math.floor(end);
  const format = (time: number) =>
    isWithinSecond ? formatTime(time) : (formatDuration(time) ?? '0:00');
  return `${format(start)} – ${format(end)}`;
}
