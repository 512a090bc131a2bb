// The program itself, but for one member of the bridge, which gives back the bytes that it gets.
const { join } = require('node:path');
const { ipcMain } = require('electron');

console.log(`process started at ${performance.timeOrigin}`);

const handle = ipcMain.handle.bind(ipcMain);
ipcMain.handle = (channel, listener) =>
  handle(
    channel,
    channel === 'video:saveTemp' ? (_event, _token, bytes) => ({ value: bytes }) : listener,
  );

require(join(__dirname, '../out/desktop/main.js'));
