/*
 * Sends a video and its metadata to the YouTube API and turns the answer into the video's resource
 * or an error. After the path has been checked, the multipart body is generated piece by piece and
 * written to the request, while a promise created beforehand already waits for the answer. The
 * status and body are judged only once the answer is complete. The cleanup of the video's folder
 * comes last, after success and failure alike.
 */
import { randomBytes } from 'node:crypto';
import { createReadStream, existsSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import { type ClientRequest, net } from 'electron';
import type { YoutubeUploadRequest, YoutubeVideo } from '#bridge/publishing';
import { messageOf } from '#model/errors';
import { membersOf, stringOr, tryParseJson } from '#model/json';
import { answerText } from '#model/publish/answer-text';
import { log } from '../../shell/log';
import { googleHosts } from '../../shell/settings/google-settings';

const LOG_PREFIX = '[youtube:uploadVideoFromFilePath]';
const BOUNDARY_BYTES = 16;
const CHUNK_BYTES = 1024 * 1024;

interface Answer {
  readonly status: number;
  readonly text: string;
}

/** Uploads an exported MP4 in one multipart request, streamed from the disk. */
export async function uploadVideo(
  request: YoutubeUploadRequest,
  isPreviewFile: (path: string) => boolean,
  signal: AbortSignal,
): Promise<YoutubeVideo> {
  const { filePath, tempDir } = request;
  try {
    if (!existsSync(filePath)) throw new Error(`Video file not found at path: ${filePath}`);
    // The path comes with the request, so this check keeps any other file on the disk from being
    // uploaded.
    if (!isPreviewFile(filePath)) throw new Error('This file is not an exported video.');
    const video = videoIn(await send(request, signal));
    log(`${LOG_PREFIX} Upload successful. Video ID: ${video.id}`);
    return video;
  } catch (error) {
    log(`${LOG_PREFIX} An error occurred: ${messageOf(error)}`);
    throw error;
  } finally {
    // The folder is deleted with all its content, so it must be exactly the one that holds a
    // recognized video. The texts are compared as they are: a trailing slash in `tempDir` is
    // enough to keep the folder.
    if (isPreviewFile(filePath) && tempDir === dirname(filePath)) await removeFolder(tempDir);
  }
}

/** Not `net.fetch`, which collects the whole body in memory. */
async function send(upload: YoutubeUploadRequest, signal: AbortSignal): Promise<Answer> {
  const boundary = `----${randomBytes(BOUNDARY_BYTES).toString('hex')}`;
  const request = net.request({
    method: 'POST',
    url: `${googleHosts().api}/upload/youtube/v3/videos?part=snippet,status&uploadType=multipart`,
    headers: {
      Authorization: `Bearer ${upload.accessToken}`,
      'Content-Type': `multipart/related; boundary=${boundary}`,
    },
    credentials: 'omit',
    redirect: 'error',
  });
  // Has to be set before the first write. Electron then sends the chunks as they come instead of
  // collecting them until the end.
  request.chunkedEncoding = true;
  // Listens before anything is written, so that an early error or answer is not missed.
  const answer = answerTo(request, signal);
  try {
    for await (const chunk of multipartBody(upload, boundary)) {
      // Waiting for each write keeps the disk from being read faster than the network sends.
      const written = new Promise<undefined>((resolve) =>
        request.write(chunk, undefined, () => resolve(undefined)),
      );
      // A refusal or a network failure can come before the body has been sent.
      const earlyAnswer = await Promise.race([written, answer]);
      // `written` resolves to undefined, so a value here is the server's answer. Leaving the loop
      // also closes the file.
      if (earlyAnswer) return earlyAnswer;
    }
    request.end();
    return await answer;
  } finally {
    // Stops what is still being sent if the loop ended early.
    request.abort();
  }
}

async function* multipartBody(
  { metadata, filePath }: YoutubeUploadRequest,
  boundary: string,
): AsyncGenerator<Buffer> {
  const lines = (...texts: string[]) => Buffer.from(texts.map((text) => `${text}\r\n`).join(''));
  yield lines(
    `--${boundary}`,
    'Content-Type: application/json; charset=UTF-8',
    '',
    JSON.stringify(metadata),
  );
  // The empty text yields the blank line that separates a part's headers from its bytes.
  yield lines(`--${boundary}`, 'Content-Type: video/mp4', '');
  yield* createReadStream(filePath, { highWaterMark: CHUNK_BYTES });
  // The video does not end with a line break of its own, so the empty text supplies the one that
  // must precede the closing boundary.
  yield lines('', `--${boundary}--`);
}

function answerTo(request: ClientRequest, signal: AbortSignal): Promise<Answer> {
  return new Promise((resolve, reject) => {
    signal.addEventListener('abort', () => reject(signal.reason));
    request.on('error', reject);
    request.on('response', (response) => {
      const chunks: Buffer[] = [];
      response.on('data', (chunk) => chunks.push(chunk));
      response.on('error', reject);
      response.on('end', () =>
        resolve({ status: response.statusCode, text: Buffer.concat(chunks).toString() }),
      );
    });
  });
}

function videoIn({ status, text }: Answer): YoutubeVideo {
  const parsed = tryParseJson(text);
  const resource = membersOf(parsed);
  const isSuccess = status >= 200 && status < 300;
  if (isSuccess && typeof resource.id === 'string') return { ...resource, id: resource.id };
  // A success without an id is as useless as a body that is not JSON, so both quote the body. An
  // answer of 403 with `{}` gets past this and is reported by its status.
  if (isSuccess || parsed === undefined)
    throw new Error(`Invalid response from YouTube API: ${answerText(text)}`);
  throw new Error(
    stringOr(membersOf(resource.error).message, '') || `YouTube API Error (${status})`,
  );
}

async function removeFolder(folder: string): Promise<void> {
  try {
    await rm(folder, { recursive: true, force: true });
    log(`${LOG_PREFIX} Deleted ${folder}`);
  } catch (error) {
    // Called from a `finally` block, where an error thrown here would replace the result of the
    // upload.
    log(`${LOG_PREFIX} Could not delete ${folder}: ${messageOf(error)}`);
  }
}
