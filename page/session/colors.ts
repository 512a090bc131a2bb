import { DEFAULT_PRIMARY_COLOR } from '#model/account/user';
import { toHex } from '#model/to-hex';
import type { Look } from '#page/outside/last-look';

/** The appearance used while signed out. */
export const guestLook: Look = {
  theme: 'system',
  primaryColor: DEFAULT_PRIMARY_COLOR,
  documentPrimaryColor: DEFAULT_PRIMARY_COLOR,
  lang: '',
};

const systemIsDark = matchMedia('(prefers-color-scheme: dark)');
let current: Look | undefined;

/** Applies the theme and colours of `look` to this window. */
export function showColors(look: Look): void {
  current = look;
  paint();
}

function paint(): void {
  if (!current) return;
  const { classList, style } = document.documentElement;
  const { theme } = current;
  const color = current.primaryColor || DEFAULT_PRIMARY_COLOR;
  classList.toggle('dark', theme === 'dark' || (theme === 'system' && systemIsDark.matches));
  style.setProperty('--color-primary', color);
  style.setProperty('--color-primary-dark', darkenColor(color, 10));
  style.setProperty('--color-document-primary', current.documentPrimaryColor || color);
}

systemIsDark.addEventListener('change', paint);

/**
 * Darkens a hex colour such as "#1a73e8"; an unparsable channel becomes 255. The stored value may
 * not be a string, and that must not block sign-in.
 */
export function darkenColor(hex: unknown, percent: number): string {
  if (typeof hex !== 'string') return '#1867cf';
  const channels = [1, 3, 5].map((offset) => {
    const value = Math.floor((parseInt(hex.slice(offset, offset + 2), 16) * (100 - percent)) / 100);
    return Number.isNaN(value) ? 255 : Math.min(value, 255);
  });
  return `#${toHex(channels)}`;
}
