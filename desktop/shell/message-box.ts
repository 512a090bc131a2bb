import {
  type BrowserWindow,
  type MessageBoxOptions,
  type MessageBoxReturnValue,
  dialog,
} from 'electron';

/**
 * Shows a message box, attached to the window if that is visible. On macOS a box without a parent blocks the
 * whole app.
 */
export function showMessageBox(
  window: BrowserWindow | undefined,
  options: MessageBoxOptions,
): Promise<MessageBoxReturnValue> {
  const isVisible = window && !window.isDestroyed() && window.isVisible();
  return isVisible ? dialog.showMessageBox(window, options) : dialog.showMessageBox(options);
}
