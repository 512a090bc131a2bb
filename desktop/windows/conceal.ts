import type { BrowserWindow } from 'electron';

/** Shapes of a window: a part beside it leaves nothing, one larger than any screen all of it. */
const nothing = [{ x: -1, y: -1, width: 1, height: 1 }];
const everything = [{ x: 0, y: 0, width: 10_000, height: 10_000 }];

const concealed = new WeakSet<BrowserWindow>();

/**
 * Takes a window off the screen for a picture. It keeps its place and, to the program, stays open. Answers
 * whether there was something to take away.
 */
export function conceal(window: BrowserWindow): boolean {
  if (window.isDestroyed() || !isOnScreen(window) || concealed.has(window)) return false;
  concealed.add(window);
  if (process.platform === 'linux') {
    // Opacity does nothing here, and desktops let a hidden window fade, into the picture.
    window.setShape(nothing);
  } else {
    window.setOpacity(0);
    window.setIgnoreMouseEvents(true, { forward: true });
  }
  return true;
}

/** Brings a concealed window back without giving it the keyboard. */
export function reveal(window: BrowserWindow): void {
  if (window.isDestroyed() || !concealed.delete(window)) return;
  if (process.platform === 'linux') return window.setShape(everything);
  window.setOpacity(1);
  window.setIgnoreMouseEvents(false);
  // Another window that stays on top may have come above it.
  if (window.isAlwaysOnTop()) window.setAlwaysOnTop(true, 'screen-saver');
  window.showInactive();
}

/** Whether a window takes up a place on the screen, concealed or not. */
export function isOnScreen(window: BrowserWindow): boolean {
  return window.isVisible() && !window.isMinimized();
}
