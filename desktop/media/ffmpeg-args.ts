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

/** Copies one channel to two at the same level; "-ac 2" would lower it by 3 dB. */
export const monoToStereo = 'pan=stereo|c0=c0|c1=c0';

/** A number in its shortest decimal form, without floating-point noise or an exponent. */
export function decimal(value: number): string {
  return String(Number(value.toFixed(6)));
}

/** Fits every frame inside a size, centred on black bars, in the given colour matrix and limited range. */
export function letterbox({ width, height }: Size, matrix: 'bt709' | 'bt601'): string {
  const colors = `out_color_matrix=${matrix}:out_range=tv`;
  return [
    `scale=${width}:${height}:force_original_aspect_ratio=decrease:eval=frame:${colors}`,
    'format=yuv420p',
    `pad=${width}:${height}:(ow-iw)/2:(oh-ih)/2:eval=frame`,
    'setsar=1',
  ].join(',');
}

/**
 * An input for `letterbox` whose size may change, as a recorded window's does. By default FFmpeg would rebuild
 * the filter graph at that point, and `trim` and `concat` would lose their position.
 */
export function resizableInput(file: string): string[] {
  return ['-reinit_filter', '0', '-i', file];
}

/** Writes a list for the concat demuxer, and returns the arguments that read it. */
export async function concatInput(listFile: string, files: readonly string[]): Promise<string[]> {
  await writeFile(listFile, concatList(files));
  return ['-f', 'concat', '-safe', '0', '-i', listFile];
}

export function concatList(files: readonly string[]): string {
  const quote = (file: string) => file.replaceAll('\\', '/').replaceAll("'", String.raw`'\''`);
  return files.map((file) => `file '${quote(file)}'`).join('\n');
}
