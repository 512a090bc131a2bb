/*
 * Lets another process inspect and operate the running program over a local socket. Each line
 * received is parsed as a request, run against the control object, and answered with one line that
 * carries the same id. A method that throws yields an error response, so the connection stays
 * usable.
 */
import { readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:net';
import { createInterface } from 'node:readline';
import { messageOf } from '#model/errors';
import { debuggingAddressFile } from './chromium/chromium';
import type { Control, ControlResponse, ControlRequest } from './control';
import { Menu } from './system/menu';
import { answerDialog, openDialogs } from './system/open-dialogs';
import { handedOver } from './system/outside';
import { Tray } from './system/tray';
import { BrowserWindow } from './windows/browser-window';

export async function startControl(socket: string, userData: string) {
  const trayMenu = () => {
    // Trays without a menu are dropped, so this is the menu of the first tray that has one.
    const [menu] = [...Tray.all].flatMap((tray) => tray.menu ?? []);
    if (!menu) throw new Error('The program has no tray icon with a menu');
    return menu;
  };

  const control: Control = {
    windows: () =>
      BrowserWindow.getAllWindows().map((window) => ({
        xid: window.xid,
        url: window.webContents.getURL(),
        target: window.webContents.target?.id ?? '',
        bounds: window.getBounds(),
        visible: window.isVisible(),
        focused: window.isFocused(),
      })),
    debuggingAddress() {
      // The port is on the first line of the file. While the file does not exist, reading throws
      // and the caller receives that as an error.
      const [port] = readFileSync(debuggingAddressFile(userData), 'utf8').split('\n');
      return `http://127.0.0.1:${port}`;
    },
    openDialogs,
    answerDialog,
    trayLabels: () => trayMenu().labels(),
    chooseInTray: (labels) => trayMenu().choose(labels),
    chooseInMenu(labels) {
      const menu = Menu.getApplicationMenu();
      if (!menu) throw new Error('The program has no menu');
      menu.choose(labels);
    },
    handedOver: () => handedOver,
  };

  const respond = ({ id, method, values }: ControlRequest): ControlResponse => {
    try {
      // Methods run synchronously; a returned promise would be serialized as an object, not
      // awaited.
      return { id, value: (control[method] as (...values: unknown[]) => unknown)(...values) };
    } catch (error) {
      return { id, error: messageOf(error) };
    }
  };

  // A socket file left by an earlier run would make `listen` fail because the address is in use.
  rmSync(socket, { force: true });
  const server = createServer((connection) => {
    connection.on('error', () => {});
    createInterface(connection).on('line', (line) => {
      connection.write(`${JSON.stringify(respond(JSON.parse(line) as ControlRequest))}\n`);
    });
  });
  await new Promise<void>((resolve) => server.listen(socket, resolve));
  // The server alone must not keep the process alive once the program has nothing else to do.
  server.unref();
}
