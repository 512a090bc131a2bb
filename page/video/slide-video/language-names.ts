import { languageOptions } from '#model/guide/languages';

export function baseLanguage(locale: string): string {
  return locale.split('-')[0] ?? locale;
}

/** The name of a locale's language in that language, or the locale itself if there is none. */
export function nativeName(locale: string): string {
  const language = baseLanguage(locale);
  const name = intlName(language) ?? listedName(language);
  return name ? name.charAt(0).toUpperCase() + name.slice(1) : locale;
}

function intlName(language: string): string | undefined {
  const isWellFormed = /^[a-z]{2,3}$/i.test(language);
  // Chromium has no data for some languages, such as Basque, and would name them in English.
  if (!isWellFormed || !Intl.DisplayNames.supportedLocalesOf(language).length) return undefined;
  return new Intl.DisplayNames(language, { type: 'language', fallback: 'none' }).of(language);
}

function listedName(language: string): string | undefined {
  return languageOptions.find((option) => baseLanguage(option.value) === language)?.label;
}
