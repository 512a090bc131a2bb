// The program, with a channel that echoes bytes, to check and measure a round trip over the bridge.
const { join } = require('node:path');
const { ipcMain } = require('electron');

console.log(`process started at ${performance.timeOrigin}`);

const handle = ipcMain.handle.bind(ipcMain);
ipcMain.handle = (channel, listener) =>
  handle(
    channel,
    channel === 'media:writeToFile'
      ? (_event, _fileId, _position, part) => {
          console.log(`bytes arrived at ${performance.timeOrigin + performance.now()}`);
          return { value: part };
        }
      : listener,
  );

require(join(__dirname, '../../out/desktop/main.js'));
