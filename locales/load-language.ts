import en from './en.json';
import type { Language } from './languages';
import { createTranslate, type Catalogue, type Translate } from './translate';

/** Always loaded, so that there are texts even when another catalogue cannot be read. */
export const english = createTranslate(en);

const catalogues: Readonly<Record<Language, () => Promise<Catalogue>>> = {
  ca: async () => (await import('./ca.json')).default,
  en: async () => en,
  es: async () => (await import('./es.json')).default,
  eu: async () => (await import('./eu.json')).default,
  gl: async () => (await import('./gl.json')).default,
};

export async function loadLanguage(language: Language): Promise<Translate> {
  return createTranslate(await catalogues[language]());
}
