import { BrowserWindow } from 'electron';
import { windowIdOf } from '#model/capture/records';
import { isOnScreen } from '../windows/conceal';

/** Windows such as ripples, which let clicks through: a press on one counts as a press on what is below it. */
const decoration = new WeakSet<BrowserWindow>();

export function makeDecoration(window: BrowserWindow): void {
  decoration.add(window);
  const letClicksThrough = () => {
    if (!window.isDestroyed()) window.setIgnoreMouseEvents(true);
  };
  letClicksThrough();
  // Electron may forget it on Linux when a window has been shown or moved (electron/electron#52456).
  window.on('show', letClicksThrough).on('move', letClicksThrough).on('resize', letClicksThrough);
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
