import { DEFAULT_PRIMARY_COLOR } from '#model/account/user';
import type { Look } from '#page/outside/last-look';

/** How the program looks to somebody it does not know. */
export const guestLook: Look = {
  theme: 'system',
  primaryColor: DEFAULT_PRIMARY_COLOR,
  documentPrimaryColor: DEFAULT_PRIMARY_COLOR,
  lang: '',
};

const systemIsDark = matchMedia('(prefers-color-scheme: dark)');
let shown: Look | undefined;

/** Shows this window in the theme and the colours of a look. */
export function showColors(look: Look): void {
  shown = look;
  paint();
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

/**
 * Takes a share of the light of a colour like "#1a73e8"; a channel that cannot be read is full. What is stored may
 * be no text at all, which must not keep its owner out.
 */
export function darkenColor(hex: unknown, percent: number): string {
  if (typeof hex !== 'string') return '#1867cf';
  const channels = [1, 3, 5].map((at) => {
    const value = Math.floor((parseInt(hex.slice(at, at + 2), 16) * (100 - percent)) / 100);
    return Number.isNaN(value) ? 255 : Math.min(value, 255);
  });
  return `#${channels.map((value) => value.toString(16).padStart(2, '0')).join('')}`;
}
