import { BrowserWindow, type Rectangle } from 'electron';
import type { Point } from '#model/geometry';
import { markAsDecoration } from './own-windows';

const size = 120;
/** The circle has faded by then. */
const durationMs = 550;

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

/** When and where a ripple was on the screen. Times are milliseconds since the epoch. */
export interface PastRipple {
  readonly bounds: Rectangle;
  readonly shownAt: number;
  readonly hiddenAt: number;
}

/** The open ripples; the value is undefined until one is shown. */
const ripples = new Map<BrowserWindow, Omit<PastRipple, 'hiddenAt'> | undefined>();
let lastRipple: PastRipple | undefined;

/** Shows the user that the click was captured. */
export async function showRipple({ x, y }: Point): Promise<void> {
  const ripple = new BrowserWindow({
    width: size,
    height: size,
    // Linux desktops fade out other window types, which would show in the next picture.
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
  ripples.set(ripple, undefined);
  ripple.once('closed', () => ripples.delete(ripple));
  ripple.setIgnoreMouseEvents(true, { forward: true });
  ripple.setAlwaysOnTop(true, 'screen-saver');
  // On macOS a position in the constructor options is wrong on secondary displays.
  ripple.setPosition(Math.round(x - size / 2), Math.round(y - size / 2));
  try {
    await ripple.loadURL(`data:text/html;charset=utf-8,${encodeURIComponent(page)}`);
  } catch {
    // The ripple was closed while it was loading.
  }
  if (ripple.isDestroyed()) return;
  ripples.set(ripple, { bounds: ripple.getBounds(), shownAt: Date.now() });
  ripple.showInactive();
  setTimeout(() => end(ripple), durationMs);
}

/**
 * Closes all ripples, including those that are still opening. Returns the last one that was shown, even if it had
 * closed already: the frame before a press may be old enough to show it.
 */
export function endRipples(): PastRipple | undefined {
  for (const ripple of ripples.keys()) end(ripple);
  return lastRipple;
}

function end(ripple: BrowserWindow): void {
  if (ripple.isDestroyed()) return;
  const shown = ripples.get(ripple);
  ripple.destroy();
  if (shown) lastRipple = { ...shown, hiddenAt: Date.now() };
}
