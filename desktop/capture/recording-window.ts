import { type BrowserWindow, type Rectangle, screen } from 'electron';
import { pagesOrigin } from '../shell/page-scheme';
import { createPageWindow } from '../windows/page-window';

const width = 300;
const margin = 20;

const address = `${pagesOrigin}index.html?view=recorder`;

/** Creates the small window shown in a display's corner during a recording. `loadRecorder` loads its page. */
export function createRecordingWindow(workArea: Rectangle, tutorial: boolean): BrowserWindow {
  const height = tutorial ? 350 : 260;
  const bounds = { ...corner(workArea, height), width, height };
  const window = createPageWindow('recorder', address, {
    ...bounds,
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
  // macOS ignores negative coordinates in the constructor options.
  window.setBounds(bounds);
  window.on('restore', () => {
    const area = screen.getDisplayMatching(window.getBounds()).workArea;
    const { x, y } = corner(area, 340);
    window.setPosition(x, y);
    stayOnTop(window);
  });
  window.on('blur', () => {
    if (!window.isMinimized()) stayOnTop(window);
  });
  stayOnTop(window);
  window.show();
  return window;
}

export function loadRecorder(window: BrowserWindow): Promise<void> {
  return window.loadURL(address);
}

/** Above full-screen windows too. */
function stayOnTop(window: BrowserWindow): void {
  window.setAlwaysOnTop(true, 'screen-saver');
}

const corner = (area: Rectangle, height: number) => ({
  x: area.x + area.width - width - margin,
  y: area.y + area.height - height - margin,
});
