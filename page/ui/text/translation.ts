import { create } from 'zustand';
import { getInitialLang, isLanguage, type Language } from '#locales/languages';
import { translate, type Translate } from '#locales/translate';

export interface Translation {
  readonly lang: Language;
  readonly t: Translate;
}

const useStore = create<Translation>(() => createTranslation(systemLanguage()));

/**
 * Returns the current UI translation: `const { t } = useTranslation()`, then `t('common.save')`.
 */
export function useTranslation(): Translation {
  return useStore();
}

/** Returns the translation outside React. Do not cache it: the language can change. */
export function currentTranslation(): Translation {
  return useStore.getState();
}

/** Sets the UI language. An empty or unknown code means the system language. */
export function setLanguage(code: string): void {
  const lang = isLanguage(code) ? code : systemLanguage();
  if (lang !== useStore.getState().lang) useStore.setState(createTranslation(lang));
}

/** Subscribes to changes of the UI language. Returns the unsubscribe function. */
export function onLanguageChange(callback: () => void): () => void {
  return useStore.subscribe(callback);
}

function systemLanguage(): Language {
  return getInitialLang(navigator.language);
}

function createTranslation(lang: Language): Translation {
  return { lang, t: translate.bind(undefined, lang) as Translate };
}
