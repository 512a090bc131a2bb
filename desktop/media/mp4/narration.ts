/**
 * Lays narration tracks end to end, each filling its slot. The intermediate files are PCM: an MP3 encoder pads
 * every file a little, which over many tracks would put the voice behind the picture.
 */
import { writeFile } from 'node:fs/promises';
import type { NarrationTrack, SoundtrackFlaw } from '#bridge/media';
import { messageOf } from '#model/errors';
import { log } from '../../shell/log';
import { concatInput, decimal, outsideInput, sampleRate } from '../ffmpeg-args';
import type { Job } from '../job';

/**
 * Pieces joined from a list must agree in rate, channels and sample format. Speech and silence are
 * therefore both written with these options, as is the joined file.
 */
const pcm = ['-ar', String(sampleRate), '-ac', '1', '-c:a', 'pcm_s16le'];
const loggedErrorLength = 200;

export type Warn = (flaw: SoundtrackFlaw) => void;

/** Returns the path of the whole narration, in mono. */
export async function buildNarration(
  job: Job,
  tracks: readonly NarrationTrack[],
  warn: Warn,
): Promise<string> {
  log(`[video] Processing ${tracks.length} TTS audio tracks`);
  // The prefix sets a failed track apart from a failed join, and the original error stays attached
  // as the cause.
  const files = await processAllTracks(job, tracks, warn).catch((cause: unknown) => {
    throw new Error(`TTS track processing error: ${messageOf(cause)}`, { cause });
  });
  const input = await concatInput(job.path('tts_audio_list.txt'), files);
  const output = job.path('tts_concatenated.wav');
  log(`[video] Concatenating ${files.length} TTS audio tracks...`);
  await job.run('ffmpeg', [...input, ...pcm, '-y', output], {
    exit: ({ stderr }) => `TTS audio concat failed: ${stderr}`,
    start: (reason) => `TTS audio concat spawn error: ${reason}`,
  });
  log('[video] TTS audio concatenated successfully');
  return output;
}

/**
 * Works through the tracks one by one and returns their files in track order, which is the order
 * of the join. A track without usable audio still yields a file, because a gap in the list would
 * move all later tracks forward.
 */
async function processAllTracks(
  job: Job,
  tracks: readonly NarrationTrack[],
  warn: Warn,
): Promise<string[]> {
  const files: string[] = [];
  for (const [index, track] of tracks.entries()) {
    const file = job.path(`tts_track_${index}.wav`);
    const seconds = track.durationMs / 1000;
    // Blank text means that the track has nothing to say. That is no flaw, so there is no warning:
    // 1000 ms simply become one second of silence.
    if (!track.audioBase64.trim()) {
      log(`[video] Track ${index}: no audio, generating ${seconds.toFixed(2)}s silence`);
      await generateSilence(job, seconds, file);
    } else if (!(await writeSpeech(job, { track, index, file }, warn))) {
      // Both decoding attempts failed. Silence overwrites whatever they left in the file and holds
      // the slot, so later tracks stay in time.
      warn('narrationPartlySilent');
      await generateSilence(job, seconds, file);
    }
    files.push(file);
  }
  return files;
}

interface Slot {
  readonly track: NarrationTrack;
  readonly index: number;
  readonly file: string;
}

/** Pads a clip with silence to its slot; a longer clip stays whole. Returns false if it cannot be decoded. */
async function writeSpeech(job: Job, { track, index, file }: Slot, warn: Warn): Promise<boolean> {
  const seconds = track.durationMs / 1000;
  const target = `${seconds.toFixed(2)}s`;
  const raw = job.path(`tts_raw_${index}.mp3`);
  await writeFile(raw, track.audioBase64, 'base64');
  log(`[video] Track ${index}: audioBase64 length=${track.audioBase64.length}, target=${target}`);
  // Both attempts below write to the same file, so `-y` is needed for the second to replace what
  // the first left.
  const decode = (...filter: string[]) =>
    job.runUnchecked('ffmpeg', [
      '-hide_banner',
      ...outsideInput(raw),
      ...filter,
      ...pcm,
      '-y',
      file,
    ]);

  // `whole_dur` is a minimum for the total length. In a slot of 410 ms, a clip of 0.1 s gets 0.31
  // s of silence, while one of 0.5 s passes uncut.
  const { code, stderr } = await decode('-af', `apad=whole_dur=${decimal(seconds)}`);
  if (code === 0) {
    log(`[video] Track ${index}: padded to ${target}`);
    return true;
  }
  const reason = stderr.slice(0, loggedErrorLength);
  log(`[video] Track ${index}: pad failed (${code}), using raw audio. Error: ${reason}`);
  if ((await decode()).code !== 0) return false;
  // Without padding the clip keeps its own length. A clip of 0.5 s in a slot of 1 s lets all later
  // tracks start half a second early.
  warn('narrationAhead');
  return true;
}

async function generateSilence(job: Job, seconds: number, file: string): Promise<void> {
  const input = ['-f', 'lavfi', '-i', `anullsrc=r=${sampleRate}:cl=mono`];
  // The silent source has no end of its own, so `-t` sets the length.
  await job.run('ffmpeg', [...input, '-t', decimal(seconds), ...pcm, '-y', file], {
    exit: ({ code }) => `Silence generation failed with code ${code}`,
    start: (reason) => reason,
  });
}
