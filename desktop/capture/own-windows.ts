import { BrowserWindow } from 'electron';
import { isOnScreen } from '../windows/conceal';

/** Ripples are decoration: a press on one is a press on what lies below it. */
const decoration = new WeakSet<BrowserWindow>();

export function markAsDecoration(window: BrowserWindow): void {
  decoration.add(window);
}

/** The program's windows that a person sees and can press, the concealed recording window included. */
export function ownWindows(): BrowserWindow[] {
  return BrowserWindow.getAllWindows().filter(
    (window) => isOnScreen(window) && !decoration.has(window),
  );
}
