/** The languages that the program speaks, in the order in which lists offer them. */
export const languages = ['es', 'en', 'ca', 'gl', 'eu'] as const;

export type Language = (typeof languages)[number];

/** Each in its own words. */
export const languageNames: Readonly<Record<Language, string>> = {
  es: 'Español',
  en: 'English',
  ca: 'Català',
  gl: 'Galego',
  eu: 'Euskara',
};

export function isLanguage(code: string): code is Language {
  return languages.some((language) => language === code);
}

/** The language to begin with, by the system's language tag such as "es-MX": English for all others. */
export function getInitialLang(systemTag: string | undefined): Language {
  const tag = systemTag?.toLowerCase() ?? '';
  return languages.find((language) => tag.startsWith(language)) ?? 'en';
}
