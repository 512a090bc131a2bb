import { systemLocale } from '#page/outside/configuration';
import { lastLook, type Look } from '#page/outside/last-look';
import {
  currentTranslation,
  languageLoaded,
  onLanguageChange,
  setLanguage,
} from '#page/ui/text/translation';
import { guestLook, showColors } from './colors';

let current: Look | undefined;

onLanguageChange(() => {
  document.documentElement.lang = currentTranslation().lang;
});

/** Applies the last window's appearance while the session is still loading. */
export function showLastLook(): Promise<void> {
  applyLook(lastLook.get() ?? guestLook);
  return languageLoaded();
}

/** Applies a user's appearance and persists it for later windows. `undefined` means signed out. */
export function setLook(look: Look | undefined): void {
  const next = look ?? guestLook;
  const names = ['theme', 'primaryColor', 'documentPrimaryColor', 'lang'] as const;
  if (names.every((name) => next[name] === current?.[name])) return;
  applyLook(next);
  lastLook.set(look);
}

function applyLook(look: Look): void {
  // Do not override a language that was picked on the sign-in screen.
  if (look.lang !== current?.lang) setLanguage(look.lang, systemLocale());
  current = look;
  showColors(look);
}
