/*
 * Drives the permission code through a fake Electron and a fake page, so that requests cross the
 * bridge as a page's would. The bridge, the handlers and the page's admission are set up once and
 * shared by both tests, while the platform is faked in each test and restored after it.
 */
import type { WebContents as RealContents } from 'electron';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { admitPage, openBridge } from './bridge';
import { registerMediaAccessHandlers, requestMediaAccess } from './media-access';
import { WebContents, systemPreferences } from './testing/electron';

vi.mock('electron', () => import('./testing/electron'));

const page = new WebContents();
const lines = vi.spyOn(console, 'log').mockImplementation(() => {});
const ask = async (device: string) => page.ask('request-media-permission', device);

beforeAll(() => {
  openBridge();
  registerMediaAccessHandlers();
  admitPage(page as unknown as RealContents, 'main', page.url);
});
afterEach(() => vi.unstubAllGlobals());

test('macOS: both devices are requested, even if the first request fails', async () => {
  // The platform is read at each call, so replacing the global works even after the import.
  vi.stubGlobal('process', { ...process, platform: 'darwin' });
  systemPreferences.access.set('microphone', new Error('no bundle')).set('camera', 'granted');
  await requestMediaAccess();
  const logged = lines.mock.calls.flat().join('\n');
  expect(logged).toContain('[Permissions] Error requesting media permissions: no bundle');
  expect(logged).toContain('[Permissions] Camera permission granted');
  // The failed request reaches the page as false, not as an error. `screen` is false because it is
  // not a listed device.
  expect(await ask('microphone')).toEqual({ value: false });
  expect(await ask('camera')).toEqual({ value: true });
  expect(await ask('screen')).toEqual({ value: false });
});

test('other platforms: access is granted without a prompt', async () => {
  vi.stubGlobal('process', { ...process, platform: 'linux' });
  expect(await page.ask('get-media-permissions')).toEqual({
    value: { microphone: 'granted', camera: 'granted' },
  });
  expect(await ask('microphone')).toEqual({ value: true });
});
