/** Makes media for tests, and measures results with ffprobe and FFmpeg. */
import { execFileSync, spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import type { MediaFile } from '#bridge/media';

/** Recorded by `scripts/record-test-videos.mjs`: white above, red below, full range, without a duration. */
export function recording(
  name: 'mono' | 'stereo-portrait' | 'silent-odd' | 'still' | 'resized',
): MediaFile {
  const file = new URL(`recordings/${name}.webm`, import.meta.url);
  return { bufferData: readFileSync(file), name: `${name}.webm` };
}

export type Rgb = readonly [number, number, number];
export const white: Rgb = [253, 253, 253];
export const red: Rgb = [200, 30, 30];
export const black: Rgb = [0, 0, 0];

/** Runs FFmpeg on a generated source and returns what it writes. */
export function generate(source: string, ...output: string[]): Buffer {
  return execFileSync('ffmpeg', ['-v', 'error', '-f', 'lavfi', '-i', source, ...output, '-']);
}

export function slide([r, g, b]: Rgb): string {
  const source = `color=0x${Buffer.from([r, g, b]).toString('hex')}:s=1920x1080,format=rgb24`;
  const png = generate(source, '-frames:v', '1', '-c:v', 'png', '-f', 'image2');
  return `data:image/png;base64,${png.toString('base64')}`;
}

/** The mean volume of a `tone`, in dB. */
export const toneVolume = -21.5;

export function tone(seconds: number, sampleRate = 24_000): Buffer {
  return generate(`sine=f=880:d=${seconds}:r=${sampleRate}`, '-f', 'mp3');
}

export function inspect(file: string) {
  const args = ['-v', 'error', '-count_packets', '-show_streams', '-show_format', '-of', 'json'];
  const { streams, format } = JSON.parse(
    execFileSync('ffprobe', [...args, file], { encoding: 'utf8' }),
  ) as { streams: Record<string, unknown>[]; format: { duration?: string } };
  const [video, audio] = ['video', 'audio'].map((type) =>
    streams.find((stream) => stream.codec_type === type),
  );
  const frames = Number(video?.nb_read_packets);
  return { video, audio, frames, seconds: Number(format.duration) };
}

export function colorAt(file: string, seconds: number, x: number, y: number): number[] {
  const filter = `crop=2:2:${x}:${y},scale=flags=accurate_rnd+full_chroma_int,format=rgb24`;
  const output = ['-frames:v', '1', '-vf', filter, '-f', 'rawvideo', '-'];
  const pixels = execFileSync('ffmpeg', [
    '-v',
    'error',
    '-ss',
    `${seconds}`,
    '-i',
    file,
    ...output,
  ]);
  return [...pixels.subarray(0, 3)];
}

/** The largest difference of a channel; NaN if there was no frame. */
export function distance(color: readonly number[], expected: Rgb): number {
  return Math.max(...expected.map((value, index) => Math.abs(value - (color[index] ?? NaN))));
}

function audioReport(file: string, filter: string): string {
  const args = ['-i', file, '-vn', '-af', filter, '-f', 'null', '-'];
  return spawnSync('ffmpeg', args, { encoding: 'utf8' }).stderr;
}

/** The mean volume of a stretch, in dB. Silence is -91. */
export function volume(file: string, start: number, end: number): number {
  const report = audioReport(file, `atrim=${start}:${end},volumedetect`);
  return Number(/mean_volume: (\S+) dB/.exec(report)?.[1]);
}

/** The times at which a sound follows a silence. */
export function soundStarts(file: string): number[] {
  const report = audioReport(file, 'silencedetect=n=-45dB:d=0.03');
  return [...report.matchAll(/silence_end: (\S+)/g)].map(([, time]) => Number(time));
}
