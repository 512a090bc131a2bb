import { DEFAULT_PRIMARY_COLOR } from '#model/account/user';
import { currentSession, onSessionChange } from './session';

/** Keeps theme and colours of the page as the settings in force, and the system, want them. */
export function followAppearance(): () => void {
  const { classList, style } = document.documentElement;
  const systemIsDark = matchMedia('(prefers-color-scheme: dark)');
  let applied: readonly unknown[] = [];
  const apply = () => {
    const { theme, primaryColor, documentPrimaryColor } = currentSession().userSettings;
    const isDark = theme === 'dark' || (theme === 'system' && systemIsDark.matches);
    const look = [isDark, primaryColor, documentPrimaryColor];
    if (look.every((value, at) => value === applied[at])) return;
    applied = look;
    const color = primaryColor || DEFAULT_PRIMARY_COLOR;
    classList.toggle('dark', isDark);
    style.setProperty('--color-primary', color);
    style.setProperty('--color-primary-dark', darkenColor(color, 10));
    style.setProperty('--color-document-primary', documentPrimaryColor || color);
  };
  apply();
  systemIsDark.addEventListener('change', apply);
  const stop = onSessionChange(apply);
  return () => {
    systemIsDark.removeEventListener('change', apply);
    stop();
  };
}

/** Takes a share of the light of a colour like "#1a73e8"; a channel that cannot be read is full. */
export function darkenColor(hex: string, percent: number): string {
  const channels = [1, 3, 5].map((at) => {
    const value = Math.floor((parseInt(hex.slice(at, at + 2), 16) * (100 - percent)) / 100);
    return Number.isNaN(value) ? 255 : Math.min(value, 255);
  });
  return `#${channels.map((value) => value.toString(16).padStart(2, '0')).join('')}`;
}
