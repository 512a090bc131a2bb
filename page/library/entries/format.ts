/*
 * Turns dates, step counts and descriptions into the short texts that library entries show.
 */
import { type Language, languageDefaults, languages } from '#locales/languages';
import type { Translate } from '#locales/translate';
import { plainText } from '#page/ui/text/plain-text';

const previewLength = 200;

const dateOptions = { year: 'numeric', month: 'short', day: 'numeric' } as const;
/**
 * One formatter per language, built once on load, because creating one is costly compared with
 * using it.
 */
const dateFormats = new Map(
  languages.map((lang) => [
    lang,
    new Intl.DateTimeFormat(languageDefaults[lang].dateLocale, dateOptions),
  ]),
);

/** Empty for a time that cannot be read. */
export function formatDate(isoTime: string | undefined, lang: Language): string {
  const time = Date.parse(isoTime ?? '');
  if (Number.isNaN(time)) return '';
  return dateFormats.get(lang)?.format(time) ?? '';
}

/**
 * Only exactly 1 takes the singular, so 0 uses the plural text.
 */
export function formatStepCount(count: number, t: Translate): string {
  return count === 1 ? t('library.steps_one') : t('library.steps_other', count);
}

export function descriptionPreview(html: string): string {
  return shortened(plainText(html));
}

/**
 * A text of 200 characters stays whole; one of 250 becomes its first 200 plus three dots, 203 in
 * all.
 */
export function shortened(text: string): string {
  return text.length > previewLength ? `${text.slice(0, previewLength)}...` : text;
}
