// A desktop script with one plain window. Tests send it functions to run through a second, hidden window that
// never navigates, so that each test shows which Electron calls it makes.
const electron = require('electron');
const { mkdirSync } = require('node:fs');
const { join } = require('node:path');

const { BrowserWindow, app, ipcMain, protocol } = electron;
const userData = process.env.VELDO_USER_DATA ?? '';
mkdirSync(userData, { recursive: true });
app.setPath('userData', userData);

/** @type {unknown[]} Recorded events, in order. */
const notes = [];

if (app.requestSingleInstanceLock()) {
  protocol.registerSchemesAsPrivileged([{ scheme: 'app', privileges: { standard: true } }]);
  app.on('window-all-closed', () => app.quit());
  app.on('second-instance', (_event, argv, folder) => notes.push([argv.at(-1), folder]));
  ipcMain.handle('run', (_event, code, ...values) =>
    // eslint-disable-next-line no-eval
    (0, eval)(`(${code})`)({ ...electron, notes }, ...values),
  );
  ipcMain.handle('echo', (_event, value) => value);
  ipcMain.on('note', (_event, value) => notes.push(value));
  void app.whenReady().then(open);
} else app.quit();

function open() {
  protocol.handle('app', ({ url }) => {
    const { pathname, searchParams } = new URL(url);
    const name = pathname.slice(1) || 'main';
    const location = searchParams.get('to');
    if (location) return new Response(null, { status: 302, headers: { location } });
    const page = `<!doctype html><title>${name}</title><body style="margin: 0; font: 20px sans-serif">`;
    return new Response(page, { headers: { 'content-type': 'text/html; charset=utf-8' } });
  });
  const preload = join(__dirname, 'preload.cjs');
  const window = new BrowserWindow({ width: 900, height: 600, webPreferences: { preload } });
  const control = new BrowserWindow({ show: false, webPreferences: { preload } });
  return Promise.all([window.loadURL('app://main/'), control.loadURL('app://control/')]);
}
