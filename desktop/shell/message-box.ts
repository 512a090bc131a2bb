import {
  type BrowserWindow,
  type MessageBoxOptions,
  type MessageBoxReturnValue,
  dialog,
} from 'electron';

/**
 * Shows a message box that belongs to a window as long as that is to be seen. On macOS the whole program would
 * stand still for a box without a window.
 */
export function showMessageBox(
  window: BrowserWindow | undefined,
  options: MessageBoxOptions,
): Promise<MessageBoxReturnValue> {
  const isThere = window && !window.isDestroyed() && window.isVisible();
  return isThere ? dialog.showMessageBox(window, options) : dialog.showMessageBox(options);
}
