import type { ConversionRequest, EncodedVideo } from '#bridge/media';
import { messageOf } from '#model/errors';
import { log } from '../shell/log';
import { outsideInput, vp8Encoder } from './ffmpeg-args';
import { baseName, withoutExtension } from './files';
import type { FailureMessages } from './job';
import { locateFile, newVideo } from './shared-files';

const messages: FailureMessages = {
  exit: ({ code, stderr }) =>
    `El proceso de ffmpeg terminó con el código ${code}. Error: ${stderr}`,
  start: (reason) => `Fallo al iniciar el proceso de ffmpeg: ${reason}`,
};

/** Homebrew's FFmpeg has no Vorbis encoder. */
const opus = ['-c:a', 'libopus', '-b:a', '128k'];

/** Opus takes no other channel layouts that are common, such as 5.1 sound. */
const opusLayout = 'aformat=channel_layouts=mono|stereo';

/** Where clips were joined, their sound can overlap, which "-xerror" would take for damage. */
const cameraSound = `aresample=async=1,${opusLayout}`;

/** Ends at the first damage, and fits the picture into full HD, upright or not: guides keep no larger ones. */
const cameraOptions = [
  ['-xerror', '-deadline', 'realtime', '-cpu-used', '5'],
  ['-vf', "scale='min(iw,1920)':'min(ih,1920)':force_original_aspect_ratio=decrease"],
].flat();

/** Converts an imported video to WebM (VP8 and Opus), which pages can play. */
export async function convertToWebm(request: ConversionRequest): Promise<EncodedVideo> {
  const message = 'No se proporcionaron datos de archivo de video para la conversión.';
  const { path, job } = locateFile(request?.videoFile, message);
  const name = `${withoutExtension(baseName(request.videoFile.name, 'video'))}.webm`;
  const output = newVideo(job, name, 'video/webm');
  const args = [
    outsideInput(path),
    [...vp8Encoder, '-crf', '10', '-b:v', '2M', '-pix_fmt', 'yuv420p'],
    request.isFromCamera ? cameraOptions : [],
    ['-af', request.isFromCamera ? cameraSound : opusLayout, ...opus],
    ['-y', output.path],
  ].flat();
  log(`Ejecutando ffmpeg con argumentos: ${args.join(' ')}`);
  try {
    await job.run('ffmpeg', args, messages);
    log('Conversión de ffmpeg completada con éxito.');
    return output.share();
  } catch (error) {
    log(messageOf(error));
    throw error;
  }
}
