/** Reads what a media file holds from FFmpeg's report, so that ffprobe is not needed. */
import type { Size } from '#model/geometry';
import { log } from '../shell/log';
import { outsideInput } from './ffmpeg-args';
import type { Job } from './job';
import { ToolStartError } from './tool-process';

export interface MediaInfo {
  readonly audio: 'none' | 'mono' | 'multichannel';
  /** As displayed; undefined without a picture. */
  readonly size: Size | undefined;
  /** Seconds; 0 if unknown, as in Chromium's recordings. */
  readonly duration: number;
}

/** Returns undefined if FFmpeg cannot be started. */
export async function probe(job: Job, file: string): Promise<MediaInfo | undefined> {
  const report = await reportOf(job, [...outsideInput(file), '-hide_banner']);
  return report === undefined ? undefined : parseReport(report);
}

/**
 * The sizes that the picture takes; a recorded window can be resized. Key frames would do, but FFmpeg 5
 * decodes every frame of VP9 in WebM, so this can take seconds.
 */
export async function frameSizes(job: Job, file: string): Promise<Size[]> {
  const input = ['-discard', 'nokey', ...outsideInput(file)];
  const output = ['-an', '-vf', 'showinfo=checksum=0', '-noautoscale', '-f', 'null', '-'];
  const report = (await reportOf(job, [...input, ...output])) ?? '';
  return [...report.matchAll(/ s:(\d+)x(\d+) /g)].map(([, width, height]) => ({
    width: Number(width),
    height: Number(height),
  }));
}

async function reportOf(job: Job, args: readonly string[]): Promise<string | undefined> {
  try {
    return (await job.runUnchecked('ffmpeg', args)).stderr;
  } catch (error) {
    if (!(error instanceof ToolStartError)) throw error;
    log(`ffmpeg probe error: ${error.message}`);
    return undefined;
  }
}

export function parseReport(report: string): MediaInfo {
  return { audio: parseAudio(report), size: parseSize(report), duration: parseDuration(report) };
}

function parseAudio(report: string): MediaInfo['audio'] {
  const stream = /Stream #\d+:\d+.*Audio:.*/.exec(report)?.[0];
  if (!stream) return 'none';
  return /, (mono|1 channels)/.test(stream) ? 'mono' : 'multichannel';
}

function parseSize(report: string): Size | undefined {
  const match = /Stream #\d+:\d+.*Video:.*?\b(\d{2,5})x(\d{2,5})\b/.exec(report);
  if (!match) return undefined;
  const [width, height] = [Number(match[1]), Number(match[2])];
  // Phones store portrait video sideways, and FFmpeg turns it upright when decoding.
  const isSideways = /rotation of -?(90|270)\b/.test(report);
  return isSideways ? { width: height, height: width } : { width, height };
}

function parseDuration(report: string): number {
  const [, hours = 0, minutes = 0, seconds = 0] =
    /Duration: (\d+):(\d+):(\d+\.\d+)/.exec(report) ?? [];
  return Number(hours) * 3600 + Number(minutes) * 60 + Number(seconds);
}
