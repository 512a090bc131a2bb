import { release } from 'node:os';
import { type BrowserWindow, type Rectangle } from 'electron';
import { kindOf, type RecorderConfig } from '#model/capture/records';
import { pagesOrigin } from '../shell/pages/page-scheme';
import { panelOptions, showOnAllWorkspaces } from '../windows/above-full-screen';
import { createPageWindow } from '../windows/page-window';
import { canLeaveOutOfCaptures } from './platform-rules';
import { inCorner } from './window-states';

const width = 300;

/**
 * How far the system may draw a shadow around the window. Only macOS leaves it out when asked; Windows would have to
 * give up resizing too.
 */
export const shadowWidth = () => (process.platform === 'darwin' ? 0 : 40);

/** Whether frames of the screen may show the window. On macOS, protection is no guarantee. */
export const isInCaptures = (window: BrowserWindow) =>
  process.platform !== 'win32' || !window.isContentProtected();

const address = `${pagesOrigin}index.html?view=recorder`;

/** Creates the small window shown in a display's corner during a recording. `loadRecorder` loads its page. */
export function createRecordingWindow(
  workArea: Rectangle,
  { isTutorialActive, withCamera, source }: RecorderConfig,
): BrowserWindow {
  const height = isTutorialActive ? 350 : 260;
  const bounds = inCorner(workArea, { width, height });
  const window = createPageWindow('recorder', address, {
    ...bounds,
    ...panelOptions(),
    minWidth: width,
    maxWidth: width,
    minHeight: height,
    maxHeight: height,
    frame: false,
    hasShadow: false,
    resizable: false,
    alwaysOnTop: true,
    show: false,
    title: 'VELDO',
    webPreferences: { zoomFactor: 0.9 },
  });
  showOnAllWorkspaces(window);
  // The camera's picture is in this window, and belongs in the video.
  const isUnwanted = kindOf(source) === 'screen' && !withCamera;
  if (isUnwanted && canLeaveOutOfCaptures(process.platform, release())) {
    // On Windows 10, a window that gets its first opacity later can lose its protection (electron/electron#47834).
    window.setOpacity(1);
    window.setContentProtection(true);
  }
  // macOS ignores negative coordinates in the constructor options.
  window.setBounds(bounds);
  window.show();
  return window;
}

export function loadRecorder(window: BrowserWindow): Promise<void> {
  return window.loadURL(address);
}
