/*
 * Renders the picker in a browser and checks it through roles, texts and local storage. The
 * desktop interface is a stub and the two media calls are spied on, so each test decides which
 * sources, devices and rights exist. The setup before each test gives three sources, no devices
 * and granted permissions; a test overrides what it needs before calling `open`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '#page/ui/theme.css';
import { setLanguage } from '#page/ui/text/translation';
import { ScreenSourcePicker } from './ScreenSourcePicker';

const source = (id: string, name: string) => ({ id, name, thumbnail: null });
/**
 * Two names contain "Editor", so a lookup by that name finds two tiles until a search narrows
 * them.
 */
const sources = [
  source('screen:1:0', 'Screen 1'),
  source('window:2:0', 'Text Editor'),
  source('window:3:0', 'Editor'),
];
const optionsKey = 'screenPicker.captureOptions';

const getScreenSources = vi.fn();
const getCaptureRules = vi.fn();
const openExternal = vi.fn();
const onSelect = vi.fn();
const enumerateDevices = vi.spyOn(navigator.mediaDevices, 'enumerateDevices');
const getUserMedia = vi.spyOn(navigator.mediaDevices, 'getUserMedia');

beforeEach(async () => {
  await page.viewport(1100, 880);
  setLanguage('en');
  localStorage.clear();
  // Must come before the mocked results below, which it would otherwise wipe out.
  vi.resetAllMocks();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  getScreenSources.mockResolvedValue(sources);
  enumerateDevices.mockResolvedValue([]);
  getUserMedia.mockRejectedValue(new Error('No device'));
  // With both granted, `requestMediaPermission` is not called, which is why the stub can do
  // without it.
  const getMediaPermissions = async () => ({ microphone: 'granted', camera: 'granted' });
  const api = { getScreenSources, getCaptureRules, openExternal, getMediaPermissions };
  vi.stubGlobal('desktopApi', api);
});
afterEach(() => void vi.unstubAllGlobals());

/**
 * `onClose` does nothing here, so the picker stays mounted after a choice.
 */
const open = (isQuickScreenshot = false) =>
  render(<ScreenSourcePicker {...{ onSelect, isQuickScreenshot }} onClose={() => {}} />);
const button = (name: string) => page.getByRole('button', { name });
const option = (name: string) => page.getByRole('switch', { name });
const stored = () => JSON.parse(localStorage.getItem(optionsKey) ?? '');

test('options are stored at opening and marked as saved only after a change; sources are listed once', async () => {
  // Not valid JSON, so opening has to fall back to the defaults and store them over it.
  localStorage.setItem(optionsKey, 'damaged');
  await open();
  const defaults = {
    noAiDescriptions: false,
    autoFocus: false,
    captureWithEnter: false,
    captureActiveWindow: true,
  };
  expect(stored()).toEqual(defaults);
  const mark = page.getByRole('img', { name: 'Options saved' });
  expect(mark.query()).toBeNull();
  await page.getByText('Focus on click').click();
  await expect.element(mark).toBeVisible();
  expect(stored()).toEqual({ ...defaults, autoFocus: true });
  await expect.element(option('Microphone')).toBeDisabled();
  // Returning to the window must not list the sources again; the call count at the end checks
  // this.
  window.dispatchEvent(new Event('focus'));
  await button('Screen 1').click();
  expect(onSelect).toHaveBeenCalledWith(sources[0], expect.objectContaining(stored()));
  expect(getScreenSources).toHaveBeenCalledOnce();
});

test('devices without labels: a stream of each kind is opened and stopped, and they are listed again', async () => {
  const device = (kind: string, deviceId: string, label = '') =>
    ({ kind, deviceId, label }) as MediaDeviceInfo;
  // The first listing has no label and triggers the streams; later ones name device `a` but not
  // `b`.
  enumerateDevices
    .mockResolvedValueOnce([device('audioinput', '')])
    .mockResolvedValue([device('audioinput', 'a', 'Headset'), device('audioinput', 'b')]);
  // A real stream that needs no microphone, so its end can be observed through `active`.
  const { stream } = new AudioContext().createMediaStreamDestination();
  // Serves the audio request only; the video request that follows is rejected as set up before
  // each test, and the picker must cope with that.
  getUserMedia.mockResolvedValueOnce(stream);
  await open();
  await option('Microphone').click();
  // Device `b` is second and has no label, hence the number 2.
  await page.getByRole('combobox').selectOptions('Microphone 2');
  await button('Screen 1').click();
  expect(onSelect.mock.lastCall?.[1]).toMatchObject({ withAudio: true, audioDeviceId: 'b' });
  expect(getUserMedia.mock.calls).toEqual([[{ audio: true }], [{ video: true }]]);
  expect(stream.active).toBe(false);
});

test('for a screenshot no device is touched; windows are searched, and one section collapses at a time', async () => {
  await open(true);
  await page.getByRole('searchbox').fill(' edit');
  await expect.poll(() => button('Editor').elements().length).toBe(1);
  await page.getByRole('heading', { name: 'Screens' }).getByRole('button').click();
  await expect.element(button('Screen 1')).not.toBeInTheDocument();
  // Collapsing the windows must bring the screens back.
  await page.getByRole('heading', { name: 'Windows' }).getByRole('button').click();
  await expect.element(button('Screen 1')).toBeVisible();
  expect(localStorage.getItem('screenPicker.collapsedSection')).toBe('windows');
  expect(enumerateDevices).not.toHaveBeenCalled();
  expect(page.getByRole('switch').query()).toBeNull();
});

test('macOS: no crop to the active window, and a missing right leads to the system settings', async () => {
  const platform = vi.spyOn(navigator, 'platform', 'get').mockReturnValue('MacIntel');
  getScreenSources.mockRejectedValue(new Error('Failed to get sources.'));
  // Answers once: the failed listing is first explained by the missing right, and after the retry,
  // with the right present, by the error's own message.
  getCaptureRules.mockResolvedValueOnce({ isScreenAccessMissing: true, terminalHoldsRights: true });
  await open();
  expect(stored().captureActiveWindow).toBe(false);
  expect(option('Capture active window').query()).toBeNull();
  await button('Open System Settings').click();
  expect(openExternal.mock.lastCall?.[0]).toContain('Privacy_ScreenCapture');
  await expect.element(page.getByText('started from a terminal')).toBeVisible();

  getCaptureRules.mockResolvedValueOnce({ isScreenAccessMissing: false });
  await button('Retry').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Failed to get sources.');
  // The platform getter is a spy and not a stubbed global, so the cleanup after each test does not
  // cover it.
  platform.mockRestore();
});
