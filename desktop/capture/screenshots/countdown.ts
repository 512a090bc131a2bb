/** The small window that shows the seconds left before a screenshot. */
import { release } from 'node:os';
import type { BrowserWindow } from 'electron';
import { messageOf } from '#model/errors';
import { send } from '../../shell/bridge';
import { log } from '../../shell/log';
import { createPageWindow } from '../../windows/page-window';
import { displayOf } from '../displays';
import { makeDecoration } from '../own-windows';
import { showsTransparency } from '../platform-rules';
import { countdownPage } from './pages';

const SIZE = 200;
const MARGIN = 20;

let countdownWindow: BrowserWindow | undefined;
let secondsLeft = 0;

/** Opens the window in the display's bottom right corner, in place of an open one. */
export async function openCountdown(displayId: string, count: number): Promise<void> {
  closeCountdown();
  if (!showsTransparency(process.platform, release())) return;
  const { workArea } = displayOf(displayId);
  const bounds = {
    x: workArea.x + workArea.width - SIZE - MARGIN,
    y: workArea.y + workArea.height - SIZE - MARGIN,
    width: SIZE,
    height: SIZE,
  };
  const window = createPageWindow('countdown', countdownPage, {
    ...bounds,
    // Linux desktops fade out other window types, which would show in the screenshot.
    type: process.platform === 'linux' ? 'notification' : undefined,
    frame: false,
    transparent: true,
    alwaysOnTop: true,
    focusable: false,
    resizable: false,
    hasShadow: false,
    skipTaskbar: true,
    show: false,
  });
  countdownWindow = window;
  secondsLeft = count;
  makeDecoration(window);
  // On macOS a position in the constructor options is wrong on secondary displays.
  window.setBounds(bounds);
  await window.loadURL(countdownPage).catch((error: unknown) => {
    if (!window.isDestroyed()) log(`Could not load the countdown: ${messageOf(error)}`);
  });
  if (window.isDestroyed()) return;
  updateCountdown(secondsLeft);
  window.showInactive();
}

export function updateCountdown(count: number): void {
  secondsLeft = count;
  send('onUpdateCountdown', countdownWindow, count);
}

export function closeCountdown(): void {
  if (countdownWindow && !countdownWindow.isDestroyed()) countdownWindow.destroy();
  countdownWindow = undefined;
}
