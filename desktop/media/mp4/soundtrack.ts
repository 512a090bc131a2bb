/** Adds narration and music to the joined video. A step that fails is left out, with a warning. */
import type { Mp4Options, NarrationTrack, SoundtrackFlaw } from '#bridge/media';
import { messageOf } from '#model/errors';
import { log } from '../../shell/log';
import { decimal, monoToStereo } from '../ffmpeg-args';
import type { Job } from '../job';
import { probe } from '../probe';
import { chooseMusic, fadeOutStart, mixArgs } from './music';
import { type Warn, buildNarration } from './narration';

/**
 * These two are linear gains, used only if the options name no volume. Music is kept lower under
 * speech.
 */
const volumeUnderNarration = 0.2;
const volumeUnderOwnSound = 0.3;
/**
 * The picture is copied as it is and only the sound is encoded, so adding sound costs no picture
 * quality. `+faststart` puts the index at the front of the file, so playback can begin before all
 * of it is loaded.
 */
const replaceSound = ['-c:v', 'copy', '-c:a', 'aac', '-movflags', '+faststart'];

interface Stage {
  readonly job: Job;
  readonly options: Mp4Options;
  readonly warn: Warn;
}

/** Returns the best file that could be made, at worst the video itself. Rejects only when cancelled. */
export async function addSoundtrack(job: Job, video: string, options: Mp4Options) {
  // A set, so a flaw that occurs in several tracks is reported once.
  const warnings = new Set<SoundtrackFlaw>();
  const stage: Stage = { job, options, warn: (flaw) => warnings.add(flaw) };
  const tracks = options.ttsAudioTracks;
  // An empty list counts as no narration. With tracks, music is mixed into the narration and the
  // video's own sound is dropped; without them, music goes under that sound.
  const file = tracks?.length
    ? await attempt(stage, 'narrationFailed', () => addNarration(stage, video, tracks))
    : await attempt(stage, 'musicFailed', () => addMusic(stage, video));
  // A failed step and a step with nothing to add both give undefined, and the path of the video
  // itself is returned.
  return { file: file ?? video, warnings: [...warnings] };
}

/**
 * Runs one optional step and turns its failure into a logged warning and undefined, so the caller
 * can go on with what it had before.
 */
async function attempt(
  { job, warn }: Stage,
  flaw: SoundtrackFlaw,
  step: () => Promise<string | undefined>,
): Promise<string | undefined> {
  try {
    return await step();
  } catch (error) {
    // A cancel also makes the running step fail. It is checked before the warning, whatever error
    // arrived, so that it ends the whole job instead of passing for a flaw.
    job.signal.throwIfAborted();
    log(`[video] ${messageOf(error)}`);
    warn(flaw);
    return undefined;
  }
}

async function addNarration(stage: Stage, video: string, tracks: readonly NarrationTrack[]) {
  const narration = await buildNarration(stage.job, tracks, stage.warn);
  // The sum of the slots, not of the files: 9000 ms and 200 ms give 9.2 s, even if a clip runs
  // over its slot.
  const totalSeconds = tracks.reduce((sum, track) => sum + track.durationMs, 0) / 1000;
  // A nested attempt, so that failing music costs only the music. An error from `buildNarration`
  // above is not caught here and gives up the whole narration step.
  const mixed = await attempt(stage, 'musicFailed', () =>
    mixNarrationWithMusic(stage, narration, totalSeconds),
  );
  return mixTtsWithVideo(stage.job, video, mixed ?? narration);
}

async function mixNarrationWithMusic(
  { job, options, warn }: Stage,
  narration: string,
  totalSeconds: number,
): Promise<string | undefined> {
  const music = await chooseMusic(job, options, warn);
  // Having no music to add is no error: the caller uses the plain narration.
  if (!music) return undefined;
  log('[video] Mixing TTS with background music...');
  const fade = `fadeOutStart=${fadeOutStart(totalSeconds).toFixed(1)}s`;
  log(`[video] TTS music fade: totalDuration=${totalSeconds.toFixed(1)}s, ${fade}`);
  // `??` rather than `||`, because 0 is a valid choice and means silent music.
  const volume = options.musicVolume ?? volumeUnderNarration;
  const mix = mixArgs({ main: narration, mainFilter: monoToStereo, music, volume, totalSeconds });
  // Kept as PCM, so the sound goes through a lossy encoder only once, when it joins the video.
  const output = job.path('tts_with_music.wav');
  await job.run('ffmpeg', [...mix, '-map', '[mix]', '-c:a', 'pcm_s16le', '-y', output], {
    exit: ({ stderr }) => `TTS+Music mix failed: ${stderr}, falling back to TTS only`,
    start: (reason) => `TTS+Music mix error: ${reason}`,
  });
  log('[video] TTS+Music combined successfully');
  return output;
}

/** Replaces the video's sound. The result ends with the picture, which outlasts the last words. */
async function mixTtsWithVideo(job: Job, video: string, audio: string): Promise<string> {
  log('[video] Mixing audio with video...');
  const output = job.path('final_with_tts.mp4');
  // Only the picture is taken from the video and only the sound from the audio file. `apad` makes
  // that sound endless and `-shortest` stops at the end of the picture: 9.2 s of narration under
  // 12 s of picture are followed by 2.8 s of silence.
  const args = [
    ['-i', video, '-i', audio, '-map', '0:v', '-map', '1:a', '-af', 'apad'],
    replaceSound,
    ['-shortest', '-y', output],
  ].flat();
  await job.run('ffmpeg', args, {
    exit: ({ stderr }) => `TTS mix failed: ${stderr}`,
    start: (reason) => `TTS mix spawn error: ${reason}`,
  });
  log('[video] Audio mixed with video successfully');
  return output;
}

/** Mixes music under the video's own sound. */
async function addMusic({ job, options, warn }: Stage, video: string): Promise<string | undefined> {
  const music = await chooseMusic(job, options, warn);
  if (!music) return undefined;
  log(`[video] Mixing background music from ${music}`);
  // If FFmpeg cannot start, `probe` gives undefined; an unknown length is 0. Both end in the error
  // below, which the caller turns into a warning, since the mix cannot be timed without a length.
  const totalSeconds = (await probe(job, video))?.duration ?? 0;
  log(`[video] Detected duration: ${totalSeconds}s`);
  if (!totalSeconds) throw new Error('Could not detect duration. Skipping audio mix.');

  const volume = options.musicVolume ?? volumeUnderOwnSound;
  // A recording's sound may end before its picture; the music must not.
  const mainFilter = 'aresample=async=1,apad';
  const output = job.path('final_output_music.mp4');
  // The padded main sound has no end, so `-t` cuts the output at the length of the video.
  const args = [
    mixArgs({ main: video, mainFilter, music, volume, totalSeconds }),
    ['-map', '0:v', '-map', '[mix]'],
    replaceSound,
    ['-t', decimal(totalSeconds), '-y', output],
  ].flat();
  log(`[video] MixArgs: ${JSON.stringify(args)}`);
  await job.run('ffmpeg', args, {
    exit: ({ code, stderr }) => `Mixer failed (code ${code}): ${stderr}. Returning silent video.`,
    start: (reason) => `Mixer spawn error: ${reason}`,
  });
  log('[video] Music mixed successfully.');
  return output;
}
