import { BrowserWindow } from 'electron';
import { windowIdOf } from '#model/capture/records';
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

/** By the system's number: a title or a program's name could be anybody's. */
export function isOwnWindow(id: number | undefined): boolean {
  const windows = BrowserWindow.getAllWindows();
  return windows.some((window) => windowIdOf(window.getMediaSourceId()) === id);
}
