/** Transcription takes two requests: the page saves a recording, then has its sound sent to the AI service. */
import { readFile, writeFile } from 'node:fs/promises';
import type { MediaFile, TranscriptionRequest } from '#bridge/media';
import type { CallProxy } from '#model/ai/protocol';
import { log } from '../shell/log';
import { outsideInput } from './ffmpeg-args';
import { baseName, requireBytes, withContext } from './files';
import { type CleanupMessages, type FailureMessages, Job, runJob } from './job';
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

const cleanupOf = (kind: 'video' | 'audio'): Partial<CleanupMessages> => ({
  failed: (folder) => `Could not delete temp ${kind} file: ${folder}`,
});

/** By path. A transcription uploads and deletes its input, so it accepts no other file. */
const savedVideos = new Map<string, Job>();

/** Writes a recording to a temporary file and returns its path. */
export async function saveTempVideo(file: MediaFile): Promise<string> {
  const bytes = requireBytes(file, 'No file data provided to save.');
  const name = baseName(file.name, 'video').replace(/[^a-zA-Z0-9.]/g, '_');
  const context = 'Failed to write temporary video file';
  const options = { prefix: 'veldo-temp-video-', cleanup: cleanupOf('video') };
  const job = await withContext(context, Job.open(options));
  const path = job.path(`veldo-temp-video-${Date.now()}-${name}`);
  try {
    await withContext(context, writeFile(path, bytes));
  } catch (error) {
    await job.close();
    throw error;
  }
  savedVideos.set(path, job);
  log(`Temporary video saved to: ${path}`);
  return path;
}

/** Returns the transcript of a saved recording, which is deleted whatever the outcome. */
export async function transcribeAudio(
  callProxy: CallProxy,
  token: string,
  request: TranscriptionRequest,
  signal?: AbortSignal,
): Promise<unknown> {
  if (!request?.filePath) throw new Error('No file path provided for transcription.');
  const { filePath, ...options } = request;
  const saved = savedVideos.get(filePath);
  if (!saved) throw new Error('This file was not saved for transcription.');
  savedVideos.delete(filePath);

  const wav = await extractAudio(filePath, signal).finally(() => saved.close());
  const file = { bufferData: wav.toString('base64'), type: 'audio/wav', name: 'transcription.wav' };
  const payload = { ...options, file };
  return callProxy('generateTranscriptFromAudio', token, payload, signal);
}

/** Returns the sound as 16 kHz mono WAV. Fails for a video without sound. */
function extractAudio(video: string, signal: AbortSignal | undefined): Promise<Buffer> {
  const options = { prefix: 'veldo-temp-audio-', signal, cleanup: cleanupOf('audio') };
  return runJob(options, async (job) => {
    const wav = job.path(`veldo-temp-audio-${Date.now()}.wav`);
    const ffmpeg = toolPath('ffmpeg');
    log(`Attempting to extract audio from ${video} to ${wav} using ffmpeg at ${ffmpeg}`);
    const args = [
      ...outsideInput(video),
      '-vn',
      '-acodec',
      'pcm_s16le',
      '-ar',
      '16000',
      '-ac',
      '1',
      wav,
    ];
    await job.run('ffmpeg', args, messages);
    return withContext('Failed to read temporary audio file', readFile(wav));
  });
}
