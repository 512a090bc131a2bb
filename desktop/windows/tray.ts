import { join } from 'node:path';
import { Menu, Tray, app, nativeImage } from 'electron';
import type { TrayAction } from '#bridge/window';
import { deliver, discardHeld, handle } from '../shell/bridge';
import { assetsFolder } from '../shell/folders';
import { log } from '../shell/log';
import { createMainWindow, focusMainWindow, mainWindow } from './main-window';

interface State {
  readonly isLoggedIn: boolean;
  readonly isRecording: boolean;
}

type Entry = { readonly label: string; readonly action: TrayAction | 'quit' } | 'separator';

let tray: Tray | undefined;
let state: State = { isLoggedIn: false, isRecording: false };

/** The entries of the tray's menu, the same in every language. */
export function trayEntries({ isLoggedIn, isRecording }: State): readonly Entry[] {
  const quit: Entry = { label: 'Cerrar', action: 'quit' };
  if (isRecording) return [quit];
  if (!isLoggedIn) return [{ label: 'Abrir VELDO', action: 'open' }, quit];
  return [{ label: 'Abrir', action: 'open' }, { label: 'Nuevo', action: 'new' }, 'separator', quit];
}

export function createTray(): void {
  handle('updateUserStatus', (isLoggedIn) => {
    // A choice that is still waiting must not be carried out for whoever signs in later.
    if (!isLoggedIn) discardHeld('onTrayAction');
    updateTrayMenu({ isLoggedIn });
  });
  const file = process.platform === 'darwin' ? 'tray-icon-mac-template.png' : 'icon-192.png';
  const image = nativeImage
    .createFromPath(join(assetsFolder(), file))
    .resize({ width: 16, height: 16 });
  image.setTemplateImage(true);
  tray = new Tray(image);
  tray.setToolTip('VELDO');
  updateTrayMenu({});
}

/** Applies a state change and rebuilds the menu. During a recording it only offers to quit. */
export function updateTrayMenu(change: Partial<State>): void {
  state = { ...state, ...change };
  log(`Updating tray menu. isLoggedIn: ${state.isLoggedIn}, isRecording: ${state.isRecording}`);
  const entries = trayEntries(state).map((entry) =>
    entry === 'separator'
      ? ({ type: 'separator' } as const)
      : {
          label: entry.label,
          click: () => (entry.action === 'quit' ? app.quit() : handleTrayAction(entry.action)),
        },
  );
  tray?.setContextMenu(Menu.buildFromTemplate(entries));
}

/** Opens the main window if needed and sends the action to its page. */
function handleTrayAction(action: TrayAction): void {
  log(`Handling tray action: ${action}`);
  if (mainWindow()) {
    log('Window is available. Restoring and focusing.');
    // A screenshot countdown hides the window, and with it the button that cancels it.
    mainWindow()?.show();
    focusMainWindow();
  } else {
    log('Window does not exist, creating it now.');
    createMainWindow();
  }
  log(`Sending action '${action}' to renderer.`);
  // While the page is not listening yet, only the latest choice waits.
  discardHeld('onTrayAction');
  deliver('onTrayAction', action);
}
