import type { BrowserWindow } from 'electron';

/** Window shapes: a rectangle outside the window hides it, one larger than any screen shows all of it. */
const emptyShape = [{ x: -1, y: -1, width: 1, height: 1 }];
const fullShape = [{ x: 0, y: 0, width: 10_000, height: 10_000 }];

const concealed = new WeakSet<BrowserWindow>();

/**
 * Makes a window invisible for a screenshot, without moving or closing it. Returns false if it was not
 * visible.
 */
export function conceal(window: BrowserWindow): boolean {
  if (window.isDestroyed() || !isOnScreen(window) || concealed.has(window)) return false;
  concealed.add(window);
  if (process.platform === 'linux') {
    // Opacity has no effect on Linux, and a hidden window would fade out during the screenshot.
    window.setShape(emptyShape);
  } else {
    window.setOpacity(0);
    // With `forward`, Electron hides from the page on Windows that the pointer leaves (electron/electron#51521).
    window.setIgnoreMouseEvents(true);
  }
  return true;
}

/** Shows a concealed window again, in front of others but without focusing it. */
export function reveal(window: BrowserWindow): void {
  if (window.isDestroyed() || !concealed.delete(window)) return;
  if (process.platform === 'linux') {
    window.setShape(fullShape);
    // A program that was captured has come to the front. An always-on-top window still is above it.
    if (!window.isAlwaysOnTop()) window.moveTop();
    return;
  }
  window.setOpacity(1);
  window.setIgnoreMouseEvents(false);
  // Another always-on-top window may have moved above it.
  if (window.isAlwaysOnTop()) window.setAlwaysOnTop(true, 'screen-saver');
  window.showInactive();
}

/** Whether a window is shown and not minimized, concealed or not. */
export function isOnScreen(window: BrowserWindow): boolean {
  return window.isVisible() && !window.isMinimized();
}
