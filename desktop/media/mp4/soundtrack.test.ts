/*
 * Feeds generated tones into the soundtrack step and measures the files that come out: their
 * length, their loudness in chosen time windows and the moments at which sound starts. Most tests
 * call the step through `add`, on a silent video of twelve seconds; one goes through the whole
 * assembly to check the ending slide and the returned warning. Failures are provoked by
 * intercepting single FFmpeg calls or by unusable input, and each must cost only the step
 * concerned.
 */
import { readFileSync } from 'node:fs';
import { describe, expect, test, vi } from 'vitest';
import type { Mp4Options, NarrationTrack } from '#bridge/media';
import { isCancel } from '#model/errors';
import { runJob } from '../job';
import {
  generate,
  inspect,
  recording,
  red,
  slide,
  soundStarts,
  tone,
  toneVolume,
  volume,
} from '../testing/inspect';
import { openPageFolder, share } from '../testing/shared';
import { interceptFfmpeg, isolateMediaJobs, scratchFile } from '../testing/workspace';
import { assembleMp4 } from './assemble';
import { addSoundtrack } from './soundtrack';

vi.mock('electron', () => import('../../shell/testing/electron'));
isolateMediaJobs();
openPageFolder();

/**
 * Decibels; a window that measures below this counts as silent.
 */
const silence = -80;
const speech = tone(0.5).toString('base64');
/**
 * Far shorter than the video, so music heard in the middle of it must have been looped. The rate
 * of 44,100 is set explicitly.
 */
const customMusic = { bufferData: tone(2, 44_100), name: 'own.mp3' };
const track = (audioBase64: string, durationMs: number): NarrationTrack => ({
  audioBase64,
  durationMs,
});
/**
 * Turns a linear gain into decibels: 0.5 is about -6.
 */
const decibels = (gain: number) => 20 * Math.log10(gain);

/** Twelve silent seconds with a tiny picture, in place of the joined clips. */
const joined = generate(
  'color=s=32x18:r=30:d=12[out0];anullsrc=r=44100:cl=stereo:d=12[out1]',
  ...'-preset ultrafast -movflags empty_moov -f mp4'.split(' '),
);

/**
 * Runs the step in a job of its own and copies the result to a scratch file before the job ends,
 * so that it can be measured afterwards. `isUnchanged` compares paths: it is true only if the step
 * handed back the very file it was given.
 */
function add(options: Partial<Mp4Options>, signal?: AbortSignal) {
  return runJob({ prefix: 'test-', signal }, async (job) => {
    const video = scratchFile(joined);
    const { file, warnings } = await addSoundtrack(job, video, { introSlides: [], ...options });
    return { file: scratchFile(readFileSync(file)), warnings, isUnchanged: file === video };
  });
}

describe('narration', () => {
  test('every track begins with its slot, whatever its sample rate', async () => {
    const clips = [tone(0.1), tone(0.1, 44_100)].map((clip) => clip.toString('base64'));
    // Twenty short slots make small errors add up: 10 ms too much per track would put the last one
    // 190 ms late, well outside the tolerance. Alternating clips mix the sample rates.
    const spoken = Array.from({ length: 20 }, (_, index) => track(clips[index % 2] ?? '', 410));
    const ttsAudioTracks = [track(' ', 1000), ...spoken];
    const { file, warnings } = await add({ ttsAudioTracks, includeMusic: false });
    expect(warnings).toEqual([]);
    const starts = soundStarts(file);
    for (const index of spoken.keys()) {
      // The silent first track takes one second, so the last of the twenty is due at 1 + 19 * 0.41
      // = 8.79 s. A start that was not found becomes NaN, which fails the comparison.
      expect(Math.abs((starts[index] ?? NaN) - (1 + index * 0.41))).toBeLessThan(0.07);
    }
    // The picture outlasts the words.
    expect(Math.abs(inspect(file).seconds - 12)).toBeLessThan(0.15);
  });

  test('a clip longer than its slot stays whole', async () => {
    // Half a second of tone in a slot of 0.1 s. The window measured below lies wholly after the
    // slot, so a clip cut to its slot would be silent there.
    const ttsAudioTracks = [track(speech, 100), track('', 1000)];
    const { file } = await add({ ttsAudioTracks, includeMusic: false });
    expect(Math.abs(volume(file, 0.2, 0.5) - toneVolume)).toBeLessThan(1);
  });

  test('the ending lasts a second longer than the last track, and a warning reaches the result', async () => {
    const { filePath, warning } = await assembleMp4({
      videoFile: await share(recording('mono')),
      introSlides: [],
      endingSlides: [slide(red)],
      ttsAudioTracks: [track(speech, 9000), track('', 200)],
      defaultTrack: 'missing.mp3',
    });
    // Two seconds of recording and an ending slide of 0.2 + 1 s make 96 frames at 30 per second.
    // The first track's 9 s must not lengthen the slide.
    expect(Math.abs(inspect(filePath).frames - (2 + 1.2) * 30)).toBeLessThan(4);
    expect(volume(filePath, 0.8, 1.8)).toBeLessThan(silence);
    expect(warning).toEqual(['musicNotFound']);
  });
});

describe('music', () => {
  // The tone lasts half a second and the rest of the slot is padding, so the later windows hold
  // music alone.
  const narrated = { ttsAudioTracks: [track(speech, 12_000)] };

  // The mix halves both sounds, and spreading mono music over two channels takes off another 3 dB.
  test.each([
    ['under narration', narrated, 0.2],
    ['alone', {}, 0.3],
    ['at a chosen volume', { musicVolume: 0.8 }, 0.8],
  ])('%s it loops, fades in and fades out', async (_case, options, gain) => {
    const { file, warnings } = await add({ customMusic, ...options });
    expect(warnings).toEqual([]);
    expect(Math.abs(inspect(file).seconds - 12)).toBeLessThan(0.1);
    expect(inspect(file).audio?.channels).toBe(2);
    const full = volume(file, 5, 7);
    // A gain of 0.2 is halved to 0.1, which is -20 dB; with the 3 dB for two channels the music
    // should lie 23 dB below the plain tone.
    expect(Math.abs(full - (toneVolume + decibels(gain / 2) - 3))).toBeLessThan(1.5);
    // This window and the next lie in the fades at either end, where the music must be at least 10
    // dB quieter than in the middle.
    expect(volume(file, 0.7, 1.2)).toBeLessThan(full - 10);
    expect(volume(file, 11, 12)).toBeLessThan(full - 10);
  });

  // 0 is a chosen volume and must not be replaced by the default, neither with narration nor
  // without.
  test.each([narrated, {}])('volume 0 is silence %#', async (options) => {
    const { file } = await add({ ...options, musicVolume: 0 });
    expect(volume(file, 4, 8)).toBeLessThan(silence);
  });

  test('a built-in track is found by its base name, and none is added when music is off', async () => {
    // The folders in front of the name must not matter to the lookup.
    const { file } = await add({ defaultTrack: '../x/retro_night.mp3' });
    expect(volume(file, 5, 7)).toBeGreaterThan(-40);
    const off = await add({ includeMusic: false, customMusic });
    expect(off).toMatchObject({ isUnchanged: true, warnings: [] });
  });
});

describe('a step that fails is left out, with a warning', () => {
  const ttsAudioTracks = [track('', 1000), track(speech, 1000)];

  // Each row gives the pattern of the FFmpeg call to break, the tracks, whether the video comes
  // back as it was, and the one warning expected. A broken narration step leaves out the music
  // too, while broken music leaves the narration in place.
  test.each([
    ['*anullsrc*', ttsAudioTracks, true, 'narrationFailed'],
    ['*tts_audio_list*', ttsAudioTracks, true, 'narrationFailed'],
    ['*final_with_tts*', ttsAudioTracks, true, 'narrationFailed'],
    ['*amix*', ttsAudioTracks, false, 'musicFailed'],
    ['*whole_dur*', ttsAudioTracks, false, 'narrationAhead'],
    ['*amix*', [], true, 'musicFailed'],
  ])('%s %#', async (pattern, tracks, isUnchanged, warning) => {
    interceptFfmpeg(pattern);
    const result = await add({ ttsAudioTracks: tracks });
    expect(result).toMatchObject({ isUnchanged, warnings: [warning] });
    // The second track speaks from 1 s to 1.5 s. Sound in this window shows that the narration got
    // in, and an unchanged video must be quiet there.
    expect(volume(result.file, 1.1, 1.4) > -35).toBe(!isUnchanged);
  });

  test('an unreadable clip leaves its slot silent, and later tracks in time', async () => {
    // The first clip cannot be decoded, yet its second must still pass: the first sound is due at
    // 1 s.
    const tracks = [track('AAAA', 1000), track(speech, 1000)];
    const { file, warnings } = await add({ ttsAudioTracks: tracks, includeMusic: false });
    expect(warnings).toEqual(['narrationPartlySilent']);
    expect(Math.abs((soundStarts(file)[0] ?? NaN) - 1)).toBeLessThan(0.07);
  });

  test('music without a single sample', async () => {
    const bufferData = generate('anullsrc', '-t', '0', '-f', 'wav');
    const result = await add({ customMusic: { bufferData, name: 'empty.wav' } });
    expect(result).toMatchObject({ isUnchanged: true, warnings: ['musicUnreadable'] });
  });

  test('but a cancel is no such failure', async () => {
    const controller = new AbortController();
    // This line is logged within the music step, so the abort arrives while errors are being
    // turned into warnings. It must reject all the same.
    vi.mocked(console.log).mockImplementation((line: string) => {
      if (line.includes('Mixing background music')) controller.abort();
    });
    await expect(add({}, controller.signal)).rejects.toSatisfy(isCancel);
  });
});
