import { translators } from '#locales/all-languages';
import { isLanguage, type Language } from '#locales/languages';
import type { Translate } from '#locales/translate';
import { stringOr } from '#model/json';

/** The catalogue for a locale such as "es-MX", if there is one. */
export function catalogueFor(locale: unknown): Language | undefined {
  const [language = ''] = stringOr(locale, '').toLowerCase().split('-');
  return isLanguage(language) ? language : undefined;
}

/** The texts for a locale; English if it has no catalogue. */
export function textsFor(locale: unknown): Translate {
  return translators[catalogueFor(locale) ?? 'en'];
}
