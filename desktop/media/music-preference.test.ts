/*
 * Saves and reads the music choice through real files in a scratch folder. The tests check what is
 * written, when the stored track is returned with its content, and what remains after a failed
 * save or a damaged settings file. `save` and `read` share one data folder, so each call sees what
 * the earlier ones in its test left behind.
 */
import { mkdirSync, readFileSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import type { MusicPreferenceRequest } from '#bridge/media';
import { getMusicPreference, saveMusicPreference } from './music-preference';
import { isolateMediaJobs, scratchFile, scratchPath } from './testing/workspace';

isolateMediaJobs();

const save = (request: MusicPreferenceRequest) => saveMusicPreference(scratchPath('data'), request);
const read = () => getMusicPreference(scratchPath('data'));
const settingsFile = () => scratchPath('data/music_settings.json');
/**
 * The name points out of the folder on purpose; only its last part may be used.
 */
const song = { name: '../../song.mp3', bufferData: Buffer.from('song') };

test('the first save writes only what was sent', () => {
  expect(read()).toBeNull();
  // `false` and 0 must be stored as they are, and fields that were not sent must not appear at
  // all.
  const request = { enabled: false, source: 'default', volume: 0 } as const;
  expect(save(request)).toEqual({ success: true, path: settingsFile() });
  expect(readFileSync(settingsFile(), 'utf8')).toBe(JSON.stringify(request, null, 2));
});

test('the custom track survives a change of source, and is returned only while it is chosen and exists', () => {
  save({ source: 'custom', file: song });
  const customMusicPath = scratchPath('data/custom_music/song.mp3');
  const stored = { customMusicPath, customMusicName: 'song.mp3' };
  // A file sent with another source is ignored, and the earlier custom track stays on record.
  save({ source: 'default', file: { ...song, name: 'ignored.mp3' } });
  expect(read()).toEqual({ source: 'default', ...stored });
  save({ source: 'custom' });
  expect(read()?.file).toEqual({ ...song, name: 'song.mp3', type: 'audio/mp3' });
  // With the file gone, its path and name are still reported, but no content.
  rmSync(customMusicPath);
  expect(read()).toEqual({ source: 'custom', ...stored });
});

test('a track is copied from its path, even if that is the stored copy', () => {
  save({ source: 'custom', file: { name: 'a.wav', path: scratchFile('wave') } });
  save({ source: 'custom', file: { name: 'a.wav', path: read()?.customMusicPath } });
  expect(String(read()?.file?.bufferData)).toBe('wave');
  // Neither a second copy nor a temporary file may remain.
  expect(readdirSync(scratchPath('data/custom_music'))).toEqual(['a.wav']);
});

test('a failed save changes nothing', () => {
  save({ source: 'custom', volume: 0.5, file: song });
  const before = read();
  const file = { name: 'song.mp3', path: scratchPath('missing') };
  expect(save({ source: 'custom', file })).toMatchObject({ success: false, error: /ENOENT/ });
  // A folder in the place of the temporary file makes the write of the settings fail.
  mkdirSync(`${settingsFile()}.tmp`);
  expect(save({ source: 'default' }).success).toBe(false);
  expect(read()).toEqual(before);
});

test.each(['{ "source":', '[]', 'null'])('the damaged file %s counts as none', (content) => {
  save({ source: 'custom', file: song });
  writeFileSync(settingsFile(), content);
  expect(read()).toBeNull();
  // Saving over a damaged file works, but the reference to the earlier track is lost with it.
  save({ source: 'custom' });
  expect(read()).toEqual({ source: 'custom' });
});
