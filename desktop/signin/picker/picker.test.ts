import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { admitPage, openBridge } from '../../shell/bridge';
import { app, BrowserWindow } from '../../shell/testing/electron';
import { pickerPageUrl, startLocalServer } from './server';
import { registerPickerHandlers } from './window';

/**
 * Hoisted because the mock factory below, which Vitest moves above the imports, refers to it.
 */
const settings = vi.hoisted((): Record<string, unknown> => ({}));
vi.mock('electron', () => import('../../shell/testing/electron'));
vi.mock('../../shell/settings/build-settings', () => ({
  buildSetting: (name: string) => settings[name],
}));

const main = new BrowserWindow().webContents;
admitPage(main as never, 'main', main.url);
openBridge();
registerPickerHandlers();
afterEach(() => void app.emit('will-quit'));

const showPicker = () => main.ask('google:showPicker', { accessToken: 't', developerKey: 'k' });

function startOn(port: number) {
  settings.PICKER_PORT = port;
  return startLocalServer();
}

test('while another program holds the port, no window is given the token', async () => {
  // Port 0 lets the system choose a free port, which the picker's server is then told to use as
  // well.
  const other = createServer().listen(0, '127.0.0.1');
  onTestFinished(() => void other.close());
  await once(other, 'listening');
  await startOn((other.address() as AddressInfo).port);
  expect(await showPicker()).toEqual({ value: { error: expect.stringContaining('port') } });
  // The one window is the main one, so the token was never put into an address.
  expect(BrowserWindow.getAllWindows()).toHaveLength(1);
});

test('only the first result of the opened window counts; closing it cancels', async () => {
  await startOn(0);
  const picked = showPicker();
  const picker = BrowserWindow.getAllWindows()[1]?.webContents;
  Object.assign(picker ?? {}, { url: pickerPageUrl() });
  // Comes from the main page, so the bridge must drop it; otherwise the promise would settle with
  // "Forged".
  main.tell('google:pickerResult', { id: 'forged', name: 'Forged' });
  picker?.tell('google:pickerResult', { id: 'a', name: 'Guides', extra: true });
  picker?.tell('google:pickerResult', null);
  expect(await picked).toEqual({ value: { id: 'a', name: 'Guides' } });

  // The first result destroyed the earlier picker window, so index 1 is the new one.
  const cancelled = showPicker();
  BrowserWindow.getAllWindows()[1]?.close();
  expect(await cancelled).toEqual({ value: null });
});

test('the server has its page and nothing else', async () => {
  await startOn(0);
  const get = (path: string) => fetch(new URL(path, pickerPageUrl()));
  expect((await get('/?accessToken=a')).headers.get('content-type')).toBe('text/html');
  expect((await get('/dist/main.js')).status).toBe(404);
});
