import { keepLook, lastLook, type Look } from '#page/outside/last-look';
import { currentTranslation, setLanguage } from '#page/ui/translation';
import { guestLook, showColors } from './colors';

let shown: Look | undefined;

/** While nothing is known of the person: as the last window was. */
export function showLastLook(): void {
  showLook(lastLook() ?? guestLook);
}

/** Gives this window, and those that open later, the look of a person; without one, that for guests. */
export function takeLook(look: Look | undefined): void {
  const next = look ?? guestLook;
  const names = ['theme', 'primaryColor', 'documentPrimaryColor', 'lang'] as const;
  if (names.every((name) => next[name] === shown?.[name])) return;
  showLook(next);
  keepLook(look);
}

function showLook(look: Look): void {
  // Somebody who is not signed in may have chosen another language meanwhile, which stays.
  if (look.lang !== shown?.lang) speak(look.lang);
  shown = look;
  showColors(look);
}

/** Shows every screen in this language, and names it to screen readers. Empty is the system's. */
export function speak(code: string): void {
  setLanguage(code);
  document.documentElement.lang = currentTranslation().lang;
}
