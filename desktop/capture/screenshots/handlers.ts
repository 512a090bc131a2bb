/** Takes the app's windows off the screen for a screenshot, and brings them back. */
import type { BrowserWindow } from 'electron';
import { handle } from '../../shell/bridge';
import { conceal, reveal } from '../../windows/conceal';
import { mainWindow } from '../../windows/main-window';
import { ownWindows } from '../own-windows';
import { closeCountdown, openCountdown, updateCountdown } from './countdown';
import { captureRegion, receiveRegionResult, regionPicture, showOverlay } from './region';

/**
 * Holds the windows for which conceal reported success, so that finishCapture reveals those and no
 * others. As a set, it keeps a window once even if prepareForCapture runs twice.
 */
const concealedWindows = new Set<BrowserWindow>();
/**
 * Kept apart from the set, because the countdown hides the main window with hide(), which reveal
 * is not called for.
 */
let isHiddenForCountdown = false;

export function registerScreenshotHandlers(): void {
  handle('prepareForCapture', () => {
    finishIfPageDies();
    for (const window of ownWindows()) if (conceal(window)) concealedWindows.add(window);
  });
  handle('captureFinished', finishCapture);
  handle('startCountdown', (displayId, count) => {
    finishIfPageDies();
    isHiddenForCountdown = true;
    mainWindow()?.hide();
    return openCountdown(displayId, count);
  });
  handle('updateCountdown', updateCountdown);
  handle('stopCountdown', closeCountdown);
  handle('getRegionPicture', regionPicture);
  handle('showRegionOverlay', showOverlay);
  handle('sendRegionResult', receiveRegionResult);
  handle('captureRegion', async (signal) => {
    mainWindow()?.hide();
    try {
      return await captureRegion(signal);
    } finally {
      // Runs after a result, a cancelled selection and a thrown error alike.
      mainWindow()?.show();
    }
  });
}

/**
 * Also the listener for a dead page, so it must work when there is nothing to undo: an empty set
 * and no countdown are fine.
 */
function finishCapture(): void {
  mainWindow()?.webContents.removeListener('render-process-gone', finishCapture);
  closeCountdown();
  for (const window of concealedWindows) reveal(window);
  concealedWindows.clear();
  // Showing it inactive leaves the focus where the user has it.
  if (isHiddenForCountdown) mainWindow()?.showInactive();
  isHiddenForCountdown = false;
}

/** A dead page would never report the end, and its window would stay invisible. */
function finishIfPageDies(): void {
  const contents = mainWindow()?.webContents;
  // Both callers may run before one capture ends. Removing first keeps a single listener.
  contents?.removeListener('render-process-gone', finishCapture);
  contents?.once('render-process-gone', finishCapture);
}
