import { readFile, writeFile } from 'node:fs/promises';
import type { EncodedVideo, MediaFile } from '#bridge/media';
import { messageOf } from '#model/errors';
import { log } from '../shell/log';
import { outsideInput, vp8Encoder } from './ffmpeg-args';
import { baseName, requireBytes, safeFileName, withContext, withoutExtension } from './files';
import { type CleanupMessages, type FailureMessages, runJob } from './job';

const messages: FailureMessages = {
  exit: ({ code, stderr }) =>
    `El proceso de ffmpeg terminó con el código ${code}. Error: ${stderr}`,
  start: (reason) => `Fallo al iniciar el proceso de ffmpeg: ${reason}`,
};

const cleanup: CleanupMessages = {
  done: (folder) => `Directorio temporal de conversión limpiado: ${folder}`,
  failed: (folder, reason) =>
    `Error durante la limpieza del directorio temporal ${folder}: ${reason}`,
};

/** It takes no other channel layouts that are common, such as 5.1 sound. Homebrew's FFmpeg has no Vorbis encoder. */
const opus = ['-af', 'aformat=channel_layouts=mono|stereo', '-c:a', 'libopus', '-b:a', '128k'];

/** Converts an imported video to WebM (VP8 and Opus), which pages can play. */
export async function convertToWebm(
  request: { readonly videoFile: MediaFile },
  signal?: AbortSignal,
): Promise<EncodedVideo & { readonly name: string }> {
  const bytes = requireBytes(
    request?.videoFile,
    'No se proporcionaron datos de archivo de video para la conversión.',
  );
  const inputName = baseName(request.videoFile.name, 'video');
  const name = `${withoutExtension(inputName)}.webm`;
  return runJob({ prefix: 'veldo-convert-', signal, cleanup }, async (job) => {
    log(`Directorio temporal creado para la conversión de video: ${job.folder}`);
    const input = job.path(safeFileName(inputName, 'video'));
    // The input may already be named ".webm".
    const output = job.path(safeFileName(`output_${name}`, 'output.webm'));
    await writeFile(input, bytes);
    log(`Video de entrada guardado en la ruta temporal: ${input}`);
    const args = [
      outsideInput(input),
      [...vp8Encoder, '-crf', '10', '-b:v', '2M', '-pix_fmt', 'yuv420p'],
      opus,
      ['-y', output],
    ].flat();
    log(`Ejecutando ffmpeg con argumentos: ${args.join(' ')}`);
    try {
      await job.run('ffmpeg', args, messages);
      log('Conversión de ffmpeg completada con éxito.');
      const context = 'Fallo al leer el archivo de video convertido';
      return { bufferData: await withContext(context, readFile(output)), type: 'video/webm', name };
    } catch (error) {
      log(messageOf(error));
      throw error;
    }
  });
}
