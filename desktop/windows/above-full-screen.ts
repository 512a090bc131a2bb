import type { BrowserWindow, BrowserWindowConstructorOptions } from 'electron';

/** On macOS only a panel can be above a full-screen program, and only if it cannot become full-screen itself. */
export const panelOptions = (): BrowserWindowConstructorOptions =>
  process.platform === 'darwin' ? { type: 'panel', fullscreenable: false } : {};

/** On macOS, shows a window on every space, above full-screen programs too. */
export function showOnAllWorkspaces(window: BrowserWindow): void {
  if (process.platform !== 'darwin') return;
  // Without the last option the app would lose its icon in the Dock. A panel does not need that.
  window.setVisibleOnAllWorkspaces(true, {
    visibleOnFullScreen: true,
    skipTransformProcessType: true,
  });
}
