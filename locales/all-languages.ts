/** Every catalogue at once, for the desktop process. Pages load one when it is needed: see `load-language.ts`. */
import ca from './ca.json';
import en from './en.json';
import es from './es.json';
import eu from './eu.json';
import gl from './gl.json';
import type { Language } from './languages';
import { createTranslate, type Translate } from './translate';

export const translators: Readonly<Record<Language, Translate>> = {
  ca: createTranslate(ca),
  en: createTranslate(en),
  es: createTranslate(es),
  eu: createTranslate(eu),
  gl: createTranslate(gl),
};
