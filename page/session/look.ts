import { DEFAULT_PRIMARY_COLOR } from '#model/account/user';
import { keepLook, lastLook, type Look } from '#page/outside/last-look';
import { currentTranslation, setLanguage } from '#page/ui/translation';

/** How the program looks to somebody it does not know. */
const guestLook: Look = {
  theme: 'system',
  primaryColor: DEFAULT_PRIMARY_COLOR,
  documentPrimaryColor: DEFAULT_PRIMARY_COLOR,
  lang: '',
};

const systemIsDark = matchMedia('(prefers-color-scheme: dark)');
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
  paint();
}

/** Shows every screen in this language, and names it to screen readers. Empty is the system's. */
export function speak(code: string): void {
  setLanguage(code);
  document.documentElement.lang = currentTranslation().lang;
}

function paint(): void {
  if (!shown) return;
  const { classList, style } = document.documentElement;
  const { theme } = shown;
  const color = shown.primaryColor || DEFAULT_PRIMARY_COLOR;
  classList.toggle('dark', theme === 'dark' || (theme === 'system' && systemIsDark.matches));
  style.setProperty('--color-primary', color);
  style.setProperty('--color-primary-dark', darkenColor(color, 10));
  style.setProperty('--color-document-primary', shown.documentPrimaryColor || color);
}

systemIsDark.addEventListener('change', paint);

/** Takes a share of the light of a colour like "#1a73e8"; a channel that cannot be read is full. */
export function darkenColor(hex: string, percent: number): string {
  const channels = [1, 3, 5].map((at) => {
    const value = Math.floor((parseInt(hex.slice(at, at + 2), 16) * (100 - percent)) / 100);
    return Number.isNaN(value) ? 255 : Math.min(value, 255);
  });
  return `#${channels.map((value) => value.toString(16).padStart(2, '0')).join('')}`;
}
