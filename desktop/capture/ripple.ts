import { BrowserWindow, type Rectangle } from 'electron';
import type { Point } from '#model/geometry';
import { panelOptions, showOnAllWorkspaces } from '../windows/above-full-screen';
import { makeDecoration } from './own-windows';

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

const restart = `for (const animation of document.getAnimations()) {
  animation.cancel();
  animation.play();
}`;

/** When and where a ripple was on the screen. Times are those of `performance.now()`. */
export interface PastRipple {
  readonly bounds: Rectangle;
  readonly shownAt: number;
  readonly hiddenAt: number;
}

/**
 * Shows the user that a click was captured. Its window stays open for a whole recording: on some systems a new one
 * takes the focus for a moment, which closes menus and loses typed letters.
 */
export class ClickRipple {
  readonly #window: BrowserWindow;
  /** Resolves when ripples can be shown. */
  readonly ready: Promise<void>;
  #shown: Omit<PastRipple, 'hiddenAt'> | undefined;
  #last: PastRipple | undefined;
  #timer: NodeJS.Timeout | undefined;

  constructor() {
    const window = new BrowserWindow({
      width: size,
      height: size,
      // Linux desktops fade out other window types, which would show in the next picture.
      ...(process.platform === 'linux' ? { type: 'notification' } : panelOptions()),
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
    this.#window = window;
    makeDecoration(window);
    showOnAllWorkspaces(window);
    // The circle needs its whole time on the screen, however long a busy system takes to show the window.
    window.on('show', () => {
      if (!this.#shown) return;
      window.webContents.executeJavaScript(restart).catch(() => {});
      clearTimeout(this.#timer);
      this.#timer = setTimeout(() => this.end(), durationMs);
    });
    const address = `data:text/html;charset=utf-8,${encodeURIComponent(page)}`;
    // It fails when the recording ends before the page has loaded.
    this.ready = window.loadURL(address).catch(() => {});
  }

  show({ x, y }: Point): void {
    const window = this.#window;
    if (window.isDestroyed()) return;
    this.end();
    // All of its bounds: on a display with another scale, the size would change with the position.
    const corner = { x: Math.round(x - size / 2), y: Math.round(y - size / 2) };
    window.setBounds({ ...corner, width: size, height: size });
    // Another always-on-top window may have moved above it.
    window.setAlwaysOnTop(true, 'screen-saver');
    this.#shown = { bounds: window.getBounds(), shownAt: performance.now() };
    window.showInactive();
  }

  /**
   * Hides the ripple. Returns the last one, even if it had ended already: the frame before a press may be old enough
   * to show it.
   */
  end(): PastRipple | undefined {
    clearTimeout(this.#timer);
    if (this.#shown) {
      if (!this.#window.isDestroyed()) this.#window.hide();
      this.#last = { ...this.#shown, hiddenAt: performance.now() };
      this.#shown = undefined;
    }
    return this.#last;
  }

  close(): void {
    clearTimeout(this.#timer);
    if (!this.#window.isDestroyed()) this.#window.destroy();
  }
}
