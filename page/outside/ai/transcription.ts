import { desktop } from '../desktop';
import { readText } from './answers';
import { reportFailure, requireToken } from './request';

/** Returns what is spoken in an audio or video file. The desktop process extracts the sound. */
export async function transcribeAudio(
  file: File,
  language: string,
  signal?: AbortSignal,
): Promise<string> {
  const token = await requireToken();
  try {
    const bufferData = new Uint8Array(await file.arrayBuffer());
    signal?.throwIfAborted();
    const { name, type } = file;
    const filePath = await desktop.saveTempVideo(token, { bufferData, name, type });
    if (!filePath) throw new Error('Failed to save temporary video file for transcription.');
    return readText(await desktop.transcribeAudio(token, { filePath, language }, signal));
  } catch (error) {
    throw reportFailure('transcribeAudio', error, signal);
  }
}
