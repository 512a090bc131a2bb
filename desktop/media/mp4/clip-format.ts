/** Clips are joined by stream copy and then share one header, so all of them must be encoded alike. */
import type { Compression } from '#bridge/media';
import { bt709Tags, frameRate, fullHd, sampleRate, toBt709 } from '../ffmpeg-args';

export const mainClipName = 'main_video_processed.mp4';

/** Endless stereo silence, for a clip without sound of its own. */
// prettier-ignore
export const silenceInput = [
  '-f', 'lavfi', '-i', `anullsrc=channel_layout=stereo:sample_rate=${sampleRate}`,
];

/** Turns an image into an endless Full HD video. It is converted once, where "-loop 1" would do so for each frame. */
export const stillImage = [
  `scale=${fullHd.width}:${fullHd.height}`,
  toBt709,
  'setsar=1',
  'loop=loop=-1:size=1',
  `settb=1/${frameRate}`,
  'setpts=N',
].join(',');

/** The output options of every clip. Its picture must already be Full HD, BT.709, limited range, with square pixels. */
export function clipEncoding(compression: Compression): string[] {
  return [
    ['-c:v', 'libx264'],
    compression === 'medium' ? ['-preset', 'ultrafast'] : [],
    ['-pix_fmt', 'yuv420p', '-r', String(frameRate)],
    bt709Tags,
    ['-c:a', 'aac', '-ar', String(sampleRate), '-ac', '2'],
  ].flat();
}
