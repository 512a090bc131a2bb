/** The date that stands for a recording without a name. */
import type { Guide } from './guide';

const DEFAULT_LOCALE = 'es';

/** Chromium has no data for these languages. Each gets a locale that writes numeric dates and times the same way. */
const FALLBACK_LOCALES: Readonly<Record<string, string>> = { eu: 'ja', gl: 'es' };

/** When a video was recorded. The file's own date would be that of its import or its last cut. */
export function recordedAt(
  guide: Pick<Guide, 'videoRecordedAt' | 'createdAt'>,
  index: number,
): Date | undefined {
  return [guide.videoRecordedAt?.[index], guide.createdAt]
    .map((text) => new Date(text ?? ''))
    .find((date) => !Number.isNaN(date.getTime()));
}

/** Formats a recording's date and time in the guide's language. */
export function formatRecordingDate(moment: Date | undefined, language: string | undefined) {
  if (!moment) return { date: '', time: '' };
  const locale = validLocale(language);
  const locales = [locale, FALLBACK_LOCALES[locale.language] ?? []].flat();
  return {
    date: moment.toLocaleDateString(locales, { day: '2-digit', month: '2-digit', year: 'numeric' }),
    time: moment.toLocaleTimeString(locales, { hour: '2-digit', minute: '2-digit' }),
  };
}

function validLocale(language: string | undefined): Intl.Locale {
  try {
    return new Intl.Locale(language || DEFAULT_LOCALE);
  } catch {
    // An imported guide can name anything as its language.
    return new Intl.Locale(DEFAULT_LOCALE);
  }
}
