/** The times and dates that the gallery and the player show. */
import type { Guide } from '#model/guide/guide';

const DEFAULT_LOCALE = 'es';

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

/** When a video was recorded. The file's own date would be that of its import or its last cut. */
export function recordedAt(
  guide: Pick<Guide, 'videoRecordedAt' | 'createdAt'>,
  index: number,
): Date | undefined {
  return [guide.videoRecordedAt?.[index], guide.createdAt]
    .map((text) => new Date(text ?? ''))
    .find((date) => !Number.isNaN(date.getTime()));
}

/** Formats a tile's date and time in the guide's language. */
export function formatTileDate(moment: Date | undefined, language: string | undefined) {
  if (!moment) return { date: '', time: '' };
  const locale = validLocale(language);
  return {
    date: moment.toLocaleDateString(locale, { day: '2-digit', month: '2-digit', year: 'numeric' }),
    time: moment.toLocaleTimeString(locale, { hour: '2-digit', minute: '2-digit' }),
  };
}

function validLocale(language: string | undefined): string {
  try {
    return new Intl.Locale(language || DEFAULT_LOCALE).toString();
  } catch {
    // An imported guide can name anything as its language.
    return DEFAULT_LOCALE;
  }
}
