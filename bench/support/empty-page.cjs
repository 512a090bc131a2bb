// The yardstick for the start: the same shell and window size, showing a page with nothing but a background.
const { mkdirSync } = require('node:fs');
const { BrowserWindow, app, protocol } = require('electron');

console.log(`process started at ${performance.timeOrigin}`);

const userData = process.env.VELDO_USER_DATA ?? '';
mkdirSync(userData, { recursive: true });
app.setPath('userData', userData);
protocol.registerSchemesAsPrivileged([{ scheme: 'app', privileges: { standard: true } }]);
void app.whenReady().then(() => {
  const page = '<!doctype html><title>Empty</title><body style="background: #eee">';
  protocol.handle('app', () => new Response(page, { headers: { 'content-type': 'text/html' } }));
  const window = new BrowserWindow({ width: 1400, height: 900, frame: false });
  return window.loadURL('app://main/index.html');
});
