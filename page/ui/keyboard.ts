import { isMac } from './platform';

/** The name of the shortcuts' modifier key. They accept both on every platform. */
export function modKey(): string {
  return isMac() ? 'Cmd' : 'Ctrl';
}

/** Whether a key press belongs to a field, and so triggers no shortcut. */
export function isField(target: EventTarget | null): boolean {
  if (!(target instanceof HTMLElement)) return false;
  return target.isContentEditable || target.matches('input, textarea, select');
}

/** Whether what is typed now goes into a text. */
export function isTextFieldFocused(): boolean {
  return document.activeElement?.matches(':read-write') ?? false;
}
