/*
 * Turns a shared recording into a small WAV and sends that to the AI service as base64. The
 * recording is looked up first, which also yields the job that runs FFmpeg and whose folder holds
 * the WAV. The AI call starts only once the WAV has been read back whole, and its answer is
 * returned unchanged.
 */
import { randomUUID } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import type { TranscriptionRequest } from '#bridge/media';
import type { CallProxy } from '#model/ai/protocol';
import { log } from '../shell/log';
import { outsideInput } from './ffmpeg-args';
import { withContext } from './files';
import type { FailureMessages } from './job';
import { type LocatedFile, locateFile } from './shared-files';
import { toolPath } from './tools';

const messages: FailureMessages = {
  exit({ code, stderr }) {
    log(`ffmpeg process exited with code ${code}.`);
    log(`ffmpeg stderr: ${stderr}`);
    return /command not found|ENOENT/.test(stderr)
      ? "ffmpeg command not found. Please ensure ffmpeg is installed and in your system's PATH."
      : `ffmpeg process exited with code ${code}. Error: ${stderr}`;
  },
  start(reason) {
    log(`Failed to start ffmpeg process: ${reason}`);
    return `Failed to start ffmpeg. Ensure it's installed and in your PATH. Error: ${reason}`;
  },
};

/** Returns the transcript of a recording, whose sound alone goes to the AI service. */
export async function transcribeAudio(
  callProxy: CallProxy,
  token: string,
  request: TranscriptionRequest,
  signal?: AbortSignal,
): Promise<unknown> {
  // The page's reference to the file stays behind, while the other options, such as the language,
  // go into the payload as they are.
  const { file: recording, ...options } = request;
  const wav = await extractAudio(locateFile(recording, 'No file provided for transcription.'));
  // A minute of sound is 16,000 samples × 2 bytes × 60 = 1.92 MB, and base64 makes that 2.56 MB.
  const file = { bufferData: wav.toString('base64'), type: 'audio/wav', name: 'transcription.wav' };
  const payload = { ...options, file };
  return callProxy('generateTranscriptFromAudio', token, payload, signal);
}

/** Returns the sound as 16 kHz mono WAV. Fails for a video without sound. */
async function extractAudio({ path, job }: LocatedFile): Promise<Buffer> {
  // A random name keeps two transcriptions in the same job from overwriting each other's sound.
  const wav = job.path(`${randomUUID()}.wav`);
  const ffmpeg = toolPath('ffmpeg');
  log(`Attempting to extract audio from ${path} to ${wav} using ffmpeg at ${ffmpeg}`);
  const sound = ['-vn', '-acodec', 'pcm_s16le', '-ar', '16000', '-ac', '1'];
  await job.run('ffmpeg', [...outsideInput(path), ...sound, wav], messages);
  return withContext('Failed to read temporary audio file', readFile(wav));
}
