// The `electron` module for an app running on plain Node and an installed Chromium. It may be stricter than
// Electron, but never more permissive.
export { app } from './app';
export { BrowserWindow } from './browser-window';
export { ClipboardItem, clipboard } from './clipboard';
export { desktopCapturer } from './desktop-capturer';
export { dialog } from './dialog';
export { ipcMain } from './ipc-main';
export { Menu, MenuItem } from './menu';
export { nativeImage } from './native-image';
export { net } from './net';
export { safeStorage } from './safe-storage';
export { screen } from './screen';
export { protocol, session } from './session';
export { shell } from './shell';
export { systemPreferences } from './system-preferences';
export { Tray } from './tray';
