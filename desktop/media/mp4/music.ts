/** Chooses the background music, and builds the arguments that mix it under another sound. */
import { existsSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import type { Mp4Options } from '#bridge/media';
import { messageOf } from '#model/errors';
import { log } from '../../shell/log';
import { assetFile } from '../../shell/pages/assets';
import { decimal, outsideInput } from '../ffmpeg-args';
import { baseName } from '../files';
import type { Job } from '../job';
import { probe } from '../probe';
import type { Warn } from './narration';

const fallbackTrack = 'free.mp3';
const fadeSeconds = 5;

/** Returns the path of the music, or undefined if there is none to mix. */
export async function chooseMusic(
  job: Job,
  options: Mp4Options,
  warn: Warn,
): Promise<string | undefined> {
  const { includeMusic, defaultTrack } = options;
  if (includeMusic === false) return undefined;
  const builtIn = assetFile(`music/${baseName(defaultTrack, fallbackTrack)}`);
  const file = (await writeCustomMusic(job, options, warn)) ?? builtIn;
  const exists = existsSync(file);
  // FFmpeg would loop a file without samples forever.
  const isUsable = exists && Boolean((await probe(job, file))?.duration);
  const state = `exists=${exists}, includeMusic=${includeMusic}, hasBgMusic=${isUsable}`;
  log(`[video] Music check: path=${file}, ${state}`);
  if (isUsable) return file;
  warn(exists ? 'musicUnreadable' : 'musicNotFound');
  return undefined;
}

async function writeCustomMusic(
  job: Job,
  { customMusic, ttsAudioTracks }: Mp4Options,
  warn: Warn,
): Promise<string | undefined> {
  if (!customMusic?.bufferData) return undefined;
  const isNarrated = Boolean(ttsAudioTracks?.length);
  const file = job.path(`custom_music_${isNarrated ? 'tts_' : ''}${Date.now()}.mp3`);
  try {
    await writeFile(file, customMusic.bufferData);
    log(`[video] Using custom music from ${file}`);
    return file;
  } catch (error) {
    log(
      isNarrated
        ? `[video] Failed to write custom music for TTS: ${messageOf(error)}`
        : `[video] Failed to write custom music: ${messageOf(error)}. Falling back to default.`,
    );
    warn('musicReplaced');
    return undefined;
  }
}

export function fadeOutStart(totalSeconds: number): number {
  return Math.max(0, totalSeconds - fadeSeconds);
}

export interface Mix {
  /** The file whose sound the music goes under, and a filter for that sound. */
  readonly main: string;
  readonly mainFilter: string;
  readonly music: string;
  readonly volume: number;
  readonly totalSeconds: number;
}

/** Inputs and filter graph of a mix, labelled "[mix]". The music loops, and fades in and out. */
export function mixArgs({ main, mainFilter, music, volume, totalSeconds }: Mix): string[] {
  const fadeIn = `afade=t=in:st=0:d=${fadeSeconds}`;
  const fadeOut = `afade=t=out:st=${decimal(fadeOutStart(totalSeconds))}:d=${fadeSeconds}`;
  const graph = [
    `[0:a]${mainFilter}[main]`,
    `[1:a]aformat=channel_layouts=stereo,volume=${decimal(volume)},${fadeIn},${fadeOut}[music]`,
    '[main][music]amix=inputs=2:duration=first:dropout_transition=2[mix]',
  ].join(';');
  const musicInput = ['-stream_loop', '-1', ...outsideInput(music)];
  return ['-i', main, ...musicInput, '-filter_complex', graph];
}
