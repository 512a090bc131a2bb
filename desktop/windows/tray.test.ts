/*
 * Checks that a tray choice makes a hidden main window visible, with Electron and the shell
 * modules mocked so that little but the tray's own code runs.
 */
import { expect, test, vi } from 'vitest';

/**
 * Vitest moves vi.mock calls above the imports, so what their factories use has to be created in
 * vi.hoisted.
 */
const { window, setContextMenu } = vi.hoisted(() => ({
  window: { show: vi.fn() },
  setContextMenu: vi.fn<(entries: { click(): void }[]) => void>(),
}));
vi.mock('electron', () => ({
  Menu: { buildFromTemplate: (entries: unknown) => entries },
  Tray: class {
    setToolTip = vi.fn();
    setContextMenu = setContextMenu;
  },
  nativeImage: { createFromPath: () => ({ resize: () => ({ setTemplateImage: vi.fn() }) }) },
}));
vi.mock('../shell/bridge');
vi.mock('../shell/folders', () => ({ assetsFolder: () => '' }));
vi.mock('../shell/log');
vi.mock('./main-window', () => ({ mainWindow: () => window, focusMainWindow: vi.fn() }));

import { createTray } from './tray';

test('the tray shows a hidden main window, so that a countdown can be cancelled', () => {
  createTray();
  const [open] = setContextMenu.mock.lastCall?.[0] ?? [];
  open?.click();
  expect(window.show).toHaveBeenCalled();
});
