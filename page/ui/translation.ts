import { create } from 'zustand';
import { getInitialLang, isLanguage, type Language } from '#locales/languages';
import { translate, type Translate } from '#locales/translate';

export interface Translation {
  readonly lang: Language;
  readonly t: Translate;
}

const useStore = create<Translation>(() => speak(systemLanguage()));

/** The texts in the language of the screen: `const { t } = useTranslation()`, then `t('common.save')`. */
export function useTranslation(): Translation {
  return useStore();
}

/** The same for functions that are no components. Ask again each time: the language may change. */
export function currentTranslation(): Translation {
  return useStore.getState();
}

/** Shows every screen in this language. An empty or unknown code stands for the system's language. */
export function setLanguage(code: string): void {
  const lang = isLanguage(code) ? code : systemLanguage();
  if (lang !== useStore.getState().lang) useStore.setState(speak(lang));
}

function systemLanguage(): Language {
  return getInitialLang(navigator.language);
}

function speak(lang: Language): Translation {
  return { lang, t: translate.bind(undefined, lang) as Translate };
}
