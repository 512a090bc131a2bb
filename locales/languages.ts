/** The supported languages, in display order. */
export const languages = ['es', 'en', 'ca', 'gl', 'eu'] as const;

export type Language = (typeof languages)[number];

/** Each language's native name. */
export const languageNames: Readonly<Record<Language, string>> = {
  es: 'Español',
  en: 'English',
  ca: 'Català',
  gl: 'Galego',
  eu: 'Euskara',
};

/** What follows from the language of the interface until the user chooses otherwise. */
export const languageDefaults: Readonly<
  Record<Language, { readonly guideLanguage: string; readonly dateLocale: string }>
> = {
  es: { guideLanguage: 'es-ES', dateLocale: 'es-ES' },
  en: { guideLanguage: 'en-GB', dateLocale: 'en-US' },
  ca: { guideLanguage: 'es-ES', dateLocale: 'en-US' },
  gl: { guideLanguage: 'es-ES', dateLocale: 'en-US' },
  eu: { guideLanguage: 'es-ES', dateLocale: 'en-US' },
};

export function isLanguage(code: string): code is Language {
  return languages.some((language) => language === code);
}

/** Returns the language for a system locale such as "es-MX", falling back to English. */
export function getInitialLang(systemTag: string | undefined): Language {
  const tag = systemTag?.toLowerCase() ?? '';
  return languages.find((language) => tag.startsWith(language)) ?? 'en';
}
