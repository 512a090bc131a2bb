/** Pieces of FFmpeg command lines that several jobs share. */
import { writeFile } from 'node:fs/promises';
import type { Size } from '#model/geometry';

export const fullHd: Size = { width: 1920, height: 1080 };
export const frameRate = 30;
export const sampleRate = 44100;

/** Converts any picture to BT.709, limited range. It must precede `overlay`, which ignores both. */
export const toBt709 = 'scale=out_color_matrix=bt709:out_range=tv,format=yuv420p';

/** Tags the output as what `toBt709` produces. */
// prettier-ignore
export const bt709Tags = [
  '-colorspace', 'bt709', '-color_primaries', 'bt709', '-color_trc', 'bt709', '-color_range', 'tv',
];

/** The VP8 encoder's threads busy-wait for each other: on a loaded machine, more of them make it much slower. */
export const vp8Encoder = ['-c:v', 'libvpx', '-threads', '2'];

/** Copies one channel to two at the same level; "-ac 2" would lower it by 3 dB. */
export const monoToStereo = 'pan=stereo|c0=c0|c1=c0';

/** A number in its shortest decimal form, without floating-point noise or an exponent. */
export function decimal(value: number): string {
  return String(Number(value.toFixed(6)));
}

type ColorMatrix = 'bt709' | 'bt601';

/** Scales every frame to fit inside a size or to cover it, and converts it to the matrix in limited range. */
export function resize(
  { width, height }: Size,
  mode: 'fit' | 'cover',
  matrix: ColorMatrix,
  format = 'yuv420p',
): string {
  const aspect = `force_original_aspect_ratio=${mode === 'fit' ? 'decrease' : 'increase'}`;
  const colors = `out_color_matrix=${matrix}:out_range=tv`;
  return `scale=${width}:${height}:${aspect}:${colors}:eval=frame,format=${format},setsar=1`;
}

/** Fits every frame inside a size, centred on black or transparent bars. */
export function letterbox(
  size: Size,
  matrix: ColorMatrix,
  bars: 'black' | 'transparent' = 'black',
): string {
  const [format, color] = bars === 'black' ? ['yuv420p', 'black'] : ['yuva420p', 'black@0'];
  const pad = `pad=${size.width}:${size.height}:(ow-iw)/2:(oh-ih)/2:color=${color}:eval=frame`;
  return `${resize(size, 'fit', matrix, format)},${pad}`;
}

const formatsFromOutside = 'matroska,mov,avi,asf,flv,mpeg,mpegts,ogg,wav,mp3,aac,flac';

/** An input that the program has not made. Any other format is refused: a playlist could name further files. */
export function outsideInput(file: string): string[] {
  return ['-format_whitelist', formatsFromOutside, '-i', file];
}

/**
 * An outside input whose size may change, as a recorded window's does. By default FFmpeg would rebuild
 * the filter graph at that point, and `trim`, `concat` and `loop` would lose their state. Its `scale` and `pad`
 * filters need "eval=frame".
 */
export function resizableInput(file: string): string[] {
  return ['-reinit_filter', '0', ...outsideInput(file)];
}

/** Writes a list for the concat demuxer, and returns the arguments that read it. */
export async function concatInput(listFile: string, files: readonly string[]): Promise<string[]> {
  await writeFile(listFile, concatList(files));
  return ['-f', 'concat', '-safe', '0', '-i', listFile];
}

function concatList(files: readonly string[]): string {
  const quote = (file: string) => file.replaceAll('\\', '/').replaceAll("'", String.raw`'\''`);
  return files.map((file) => `file '${quote(file)}'`).join('\n');
}
