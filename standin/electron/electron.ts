// The `electron` module for an app running on plain Node and an installed Chromium. It may be stricter than
// Electron, but never more permissive.
export { app } from './app';
export { BrowserWindow } from './windows/browser-window';
export { ClipboardItem, clipboard } from './system/clipboard';
export { desktopCapturer } from './windows/desktop-capturer';
export { dialog } from './system/dialog';
export { ipcMain } from './ipc-main';
export { Menu, MenuItem } from './system/menu';
export { nativeImage } from './system/native-image';
export { net } from './network/net';
export { safeStorage } from './system/safe-storage';
export { screen } from './windows/screen';
export { protocol, session } from './network/session';
export { shell } from './system/shell';
export { systemPreferences } from './system/system-preferences';
export { Tray } from './system/tray';
