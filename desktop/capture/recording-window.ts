import { type BrowserWindow, type Rectangle } from 'electron';
import { pagesOrigin } from '../shell/pages/page-scheme';
import { createPageWindow } from '../windows/page-window';
import { inCorner } from './window-states';

const width = 300;

const address = `${pagesOrigin}index.html?view=recorder`;

/** On macOS only a panel can be above a full-screen program, and only if it cannot become full-screen itself. */
const panelOptions = () =>
  process.platform === 'darwin' ? { type: 'panel', fullscreenable: false } : {};

/** Creates the small window shown in a display's corner during a recording. `loadRecorder` loads its page. */
export function createRecordingWindow(workArea: Rectangle, tutorial: boolean): BrowserWindow {
  const height = tutorial ? 350 : 260;
  const bounds = inCorner(workArea, { width, height });
  const window = createPageWindow('recorder', address, {
    ...bounds,
    ...panelOptions(),
    minWidth: width,
    maxWidth: width,
    minHeight: height,
    maxHeight: height,
    frame: false,
    resizable: false,
    alwaysOnTop: true,
    show: false,
    title: 'VELDO',
    webPreferences: { zoomFactor: 0.9 },
  });
  if (process.platform === 'darwin') {
    // Without the last option the app would lose its icon in the Dock. A panel does not need that.
    window.setVisibleOnAllWorkspaces(true, {
      visibleOnFullScreen: true,
      skipTransformProcessType: true,
    });
  }
  // macOS ignores negative coordinates in the constructor options.
  window.setBounds(bounds);
  window.show();
  return window;
}

export function loadRecorder(window: BrowserWindow): Promise<void> {
  return window.loadURL(address);
}
