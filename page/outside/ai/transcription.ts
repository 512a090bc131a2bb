import { desktop } from '../desktop';
import { withMediaFolder } from '../media-folder';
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
    return await withMediaFolder(signal, async (folder) => {
      const request = { file: await folder.send(file, file.name), language };
      return readText(await desktop.transcribeAudio(token, request, signal));
    });
  } catch (error) {
    throw reportFailure('transcribeAudio', error, signal);
  }
}
