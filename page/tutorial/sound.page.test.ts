/*
 * Runs the sound hook with a fake Audio class and a fake desktop file reader, then decodes the
 * real recordings in the browser. Each fake player enters a shared list, emptied before every
 * test, which shows both what sounds now and how many players were ever made.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import narration from './narration.json';
import { useTutorialSound } from './sound';

const MUSIC = 'music/luxury_chill.mp3';
const recordings = import.meta.glob<string>('../../assets/tutorial-*/*.wav', {
  query: '?url',
  import: 'default',
  eager: true,
});

const readAssetAudio = vi.fn<(path: string) => Promise<string | null>>();
let players: { readonly path: string; isPlaying: boolean }[] = [];
/**
 * Paths come in the order their players were made, so a sound that restarts moves behind one that
 * ran on.
 */
const playing = () => players.filter(({ isPlaying }) => isPlaying).map(({ path }) => path);

class FakeAudio {
  readonly path: string;
  isPlaying = false;
  constructor(url: string) {
    this.path = url.replace('/assets/', '');
    players.push(this);
  }
  async play() {
    this.isPlaying = true;
  }
  pause() {
    this.isPlaying = false;
  }
}

beforeEach(() => {
  players = [];
  // With null from the desktop the hook falls back to an `/assets/` URL, which FakeAudio cuts back
  // to the plain path.
  readAssetAudio.mockReset().mockResolvedValue(null);
  vi.stubGlobal('desktopApi', { readAssetAudio });
  vi.stubGlobal('Audio', FakeAudio);
});
afterEach(() => void vi.unstubAllGlobals());

function start() {
  type Props = Parameters<typeof useTutorialSound>;
  const initialProps: Props = ['INTRO', 'es', false];
  return renderHook((props: Props = initialProps) => useTutorialSound(...props));
}

test('another language restarts the voice but not the music; muting or Basque silences both', async () => {
  const { rerender } = await start();
  await expect.poll(playing).toEqual(['tutorial-es/intro-title.wav', MUSIC]);
  await rerender(['INTRO', 'en', false]);
  await expect.poll(playing).toEqual([MUSIC, 'tutorial-en/intro-title.wav']);
  await rerender(['SAVE_EDIT', 'en', false]);
  // The three players are the Spanish voice, the music and the English voice: the music never got
  // a second one, and this step has no voice.
  expect([playing(), players.length]).toEqual([[MUSIC], 3]);
  await rerender(['INTRO', 'en', true]);
  expect(playing()).toEqual([]);
  await rerender(['INTRO', 'eu', false]);
  // Still the three reads from before: neither the muted nor the Basque render asked for a file.
  expect(readAssetAudio).toHaveBeenCalledTimes(3);
});

test('a voice that loads late does not speak over the next step', async () => {
  const late = Promise.withResolvers<null>();
  // The voice's effect runs before the music's, so the first read, the one held back here, is the
  // voice.
  readAssetAudio.mockReturnValueOnce(late.promise);
  const { rerender } = await start();
  await rerender(['START_SETTINGS', 'es', false]);
  late.resolve(null);
  await late.promise;
  await expect.poll(playing).toEqual([MUSIC, 'tutorial-es/steps-settings.wav']);
});

const paths = ['es', 'en'].flatMap((lang) =>
  Object.values(narration).map(({ file }) => `tutorial-${lang}/${file}`),
);

test.each(paths)('%s can be decoded, is audible and does not clip', async (path) => {
  const response = await fetch(recordings[`../../assets/${path}`] ?? path);
  // Serves only to decode, so a length of one frame is enough.
  const context = new OfflineAudioContext(1, 1, 22_050);
  const sound = await context.decodeAudioData(await response.arrayBuffer());
  const samples = sound.getChannelData(0);
  const peak = samples.reduce((max, sample) => Math.max(max, Math.abs(sample)), 0);
  const level = Math.sqrt(samples.reduce((sum, sample) => sum + sample ** 2, 0) / samples.length);
  expect(sound.duration).toBeGreaterThan(1.5);
  expect(sound.duration).toBeLessThan(15);
  expect(level).toBeGreaterThan(0.05);
  expect(peak).toBeLessThan(0.95);
});
