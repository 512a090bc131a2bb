import type { BrowserWindow } from 'electron';

const concealed = new WeakSet<BrowserWindow>();

/**
 * Takes a window off the screen for a picture. It keeps its place and, to the program, stays open. Answers
 * whether there was something to take away.
 */
export function conceal(window: BrowserWindow): boolean {
  if (window.isDestroyed() || !isOnScreen(window) || concealed.has(window)) return false;
  concealed.add(window);
  if (process.platform === 'linux') {
    // Linux knows no transparent windows that let clicks through everywhere.
    window.hide();
  } else {
    window.setOpacity(0);
    window.setIgnoreMouseEvents(true, { forward: true });
  }
  return true;
}

/** Brings a concealed window back without giving it the keyboard. */
export function reveal(window: BrowserWindow): void {
  if (window.isDestroyed() || !concealed.delete(window)) return;
  if (process.platform !== 'linux') {
    window.setOpacity(1);
    window.setIgnoreMouseEvents(false);
  }
  window.showInactive();
}

/** Whether a window takes up a place on the screen, concealed or not. */
export function isOnScreen(window: BrowserWindow): boolean {
  return (window.isVisible() || concealed.has(window)) && !window.isMinimized();
}
