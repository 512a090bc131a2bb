import { BrowserWindow } from 'electron';
import { windowIdOf } from '#model/capture/records';
import { isOnScreen } from '../windows/conceal';

/** Click-through windows such as ripples: a press on one counts as a press on what is below it. */
const decoration = new WeakSet<BrowserWindow>();

export function markAsDecoration(window: BrowserWindow): void {
  decoration.add(window);
}

/** Returns the app's visible, clickable windows, including a concealed recording window. */
export function ownWindows(): BrowserWindow[] {
  return BrowserWindow.getAllWindows().filter(
    (window) => isOnScreen(window) && !decoration.has(window),
  );
}

/** Compares native window ids, since titles and app names are not unique. */
export function isOwnWindow(id: number | undefined): boolean {
  const windows = BrowserWindow.getAllWindows();
  return windows.some((window) => windowIdOf(window.getMediaSourceId()) === id);
}
