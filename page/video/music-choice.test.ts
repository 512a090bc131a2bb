/*
 * Checks which track is remembered after loading and saving, and what is sent to the desktop
 * process. The desktop side is a set of mocks, so each test decides what is stored, whether a save
 * succeeds and whether a track has a path. The remembered track lives in a variable of the module
 * and carries over from test to test, so a test that depends on it first puts its own there.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { initialMusicConfig, loadSavedMusic, saveMusicFile } from './music-choice';

vi.mock('#page/session/settings', () => ({ updateUserSettings: vi.fn() }));

/**
 * Shared by all tests. Return values set in one test stay until another sets them.
 */
const api = { getMusicPreference: vi.fn(), saveMusicPreference: vi.fn(), getFilePath: vi.fn() };
const track = new File([new Uint8Array([1, 2])], 'mine.mp3', { type: 'audio/mpeg' });
const custom = { enabled: true, volume: 0.5, source: 'custom', file: track } as const;

beforeEach(() => {
  vi.stubGlobal('desktopApi', api);
  // Also undoes the refusal that the failed-save test leaves behind.
  api.saveMusicPreference.mockResolvedValue({ success: true });
});

test('the stored track is offered until the default music is chosen', async () => {
  const file = { name: 'old.mp3', bufferData: new Uint8Array(3) };
  api.getMusicPreference.mockResolvedValue({ source: 'custom', file });
  await loadSavedMusic();
  // A custom source without a file neither replaces nor clears the remembered track.
  await saveMusicFile({ ...custom, file: undefined });
  expect(initialMusicConfig()).toMatchObject({
    source: 'custom',
    file: { name: 'old.mp3', type: 'audio/mp3', size: 3 },
  });

  await saveMusicFile({ ...custom, source: 'default' });
  expect(api.saveMusicPreference.mock.lastCall?.[0].file).toBeUndefined();
  // The volume of 0.2 comes from the session's settings, not from the 0.5 that was just saved.
  expect(initialMusicConfig()).toEqual({ enabled: true, volume: 0.2, source: 'default' });
});

// With a path only the path is sent; with null the two bytes go instead.
test.each([
  ['/music/mine.mp3', { path: '/music/mine.mp3' }],
  [null, { bufferData: new Uint8Array([1, 2]) }],
])('a track with the path %s is sent as %j', async (path, sent) => {
  api.getFilePath.mockReturnValue(path);
  await saveMusicFile(custom);
  const file = { name: 'mine.mp3', type: 'audio/mpeg', ...sent };
  expect(api.saveMusicPreference).toHaveBeenLastCalledWith({ ...custom, file });
});

test('a failed save keeps the earlier track', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const file = { name: 'mine.mp3', bufferData: new Uint8Array(2) };
  api.getMusicPreference.mockResolvedValue({ source: 'custom', file });
  // This save succeeds and loads `mine.mp3`. The refused one after it returns before the track
  // would be cleared.
  await saveMusicFile(custom);
  api.saveMusicPreference.mockResolvedValue({ success: false, error: 'Disk full' });
  await saveMusicFile({ ...custom, source: 'default' });
  expect(initialMusicConfig().file?.name).toBe('mine.mp3');
});

test("after a save, exports go on with the program's own copy: the user may move the file", async () => {
  const file = { name: 'mine.mp3', bufferData: new Uint8Array([1, 2]) };
  api.getMusicPreference.mockResolvedValue({ source: 'custom', file });
  await saveMusicFile(custom);
  const next = initialMusicConfig().file;
  // Name and size equal those of the chosen file, so only identity shows that the copy is in use.
  expect(next).not.toBe(track);
  expect(next).toMatchObject({ name: 'mine.mp3', size: 2 });
});
