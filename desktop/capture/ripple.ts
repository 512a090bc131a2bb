import { BrowserWindow } from 'electron';
import type { Point } from '#model/geometry';
import { markAsDecoration } from './own-windows';

const size = 120;
/** Milliseconds on the screen; the circle has faded by then. */
const duration = 550;

const page = `<!doctype html>
<meta charset="utf-8">
<style>
  html, body { margin: 0; height: 100%; overflow: hidden; background: transparent; }
  body { display: grid; place-items: center; }
  div {
    width: 20px; height: 20px; box-sizing: border-box; border-radius: 50%;
    background: rgb(34 197 94 / 40%); border: 1.5px solid rgb(34 197 94 / 80%);
    animation: ripple 0.5s ease-out forwards;
  }
  @keyframes ripple { from { transform: scale(0.5); opacity: 1; } to { transform: scale(4); opacity: 0; } }
</style>
<div></div>`;

const ripples = new Set<BrowserWindow>();

/** Shows a person that the click was captured. */
export async function showRipple({ x, y }: Point): Promise<void> {
  const ripple = new BrowserWindow({
    width: size,
    height: size,
    // Linux desktops let other windows fade when they close, into the next picture.
    type: process.platform === 'linux' ? 'notification' : undefined,
    frame: false,
    transparent: true,
    alwaysOnTop: true,
    skipTaskbar: true,
    resizable: false,
    movable: false,
    focusable: false,
    hasShadow: false,
    show: false,
    webPreferences: { sandbox: true, contextIsolation: true, nodeIntegration: false },
  });
  markAsDecoration(ripple);
  ripples.add(ripple);
  ripple.once('closed', () => ripples.delete(ripple));
  ripple.setIgnoreMouseEvents(true, { forward: true });
  ripple.setAlwaysOnTop(true, 'screen-saver');
  // Given at creation, the place would be wrong on other displays of macOS.
  ripple.setPosition(Math.round(x - size / 2), Math.round(y - size / 2));
  try {
    await ripple.loadURL(`data:text/html;charset=utf-8,${encodeURIComponent(page)}`);
  } catch {
    // It was ended while it opened.
  }
  if (ripple.isDestroyed()) return;
  ripple.showInactive();
  setTimeout(() => end(ripple), duration);
}

/** Clears the screen for the next picture, of ripples that are still opening too. Answers whether there were any. */
export function endRipples(): boolean {
  const wereThere = ripples.size > 0;
  for (const ripple of ripples) end(ripple);
  return wereThere;
}

function end(ripple: BrowserWindow): void {
  if (!ripple.isDestroyed()) ripple.destroy();
}
