import { create } from 'zustand';
import { getInitialLang, isLanguage, type Language } from '#locales/languages';
import { english, loadLanguage } from '#locales/load-language';
import type { Translate } from '#locales/translate';

export interface Translation {
  readonly lang: Language;
  readonly t: Translate;
}

const inEnglish: Translation = { lang: 'en', t: english };
const useStore = create<Translation>(() => inEnglish);
const loaded = new Map<Language, Translation>([['en', inEnglish]]);
let wanted: Language = 'en';
let loading = Promise.resolve();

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

/**
 * Sets the UI language. An empty or unknown code means that of the system. The first use of a language takes
 * a moment: see `languageLoaded`.
 */
export function setLanguage(code: string, systemLocale = navigator.language): void {
  wanted = isLanguage(code) ? code : getInitialLang(systemLocale);
  if (loaded.has(wanted)) showWanted();
  else loading = load(wanted);
}

/** Resolves when the language that was set last is in use, or could not be loaded. */
export function languageLoaded(): Promise<void> {
  return loading;
}

/** Subscribes to changes of the UI language. Returns the unsubscribe function. */
export function onLanguageChange(callback: () => void): () => void {
  return useStore.subscribe(callback);
}

async function load(lang: Language): Promise<void> {
  try {
    loaded.set(lang, { lang, t: await loadLanguage(lang) });
    showWanted();
  } catch (error) {
    console.error(`The texts of the language "${lang}" could not be loaded`, error);
  }
}

function showWanted(): void {
  const translation = loaded.get(wanted);
  if (translation && wanted !== useStore.getState().lang) useStore.setState(translation);
}
