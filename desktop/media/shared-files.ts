/** Files that pages and jobs hand to each other on disk, so that no message holds a whole video. */
import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { open, writeFile } from 'node:fs/promises';
import { extname } from 'node:path';
import type { EncodedVideo, SharedFile } from '#bridge/media';
import { exposeFile } from '../shell/pages/page-scheme';
import { safeFileName } from './files';
import { Job } from './job';

export interface LocatedFile {
  readonly path: string;
  /** The job whose folder it is in. It ends when the page closes the folder. */
  readonly job: Job;
}

const folders = new Map<string, Promise<Job>>();
const files = new Map<string, LocatedFile>();

/** Opens a folder, and keeps it until `signal` aborts. Only then does it settle. */
export async function openMediaFolder(id: string, signal: AbortSignal): Promise<void> {
  if (folders.has(id)) throw new Error('This folder is already open.');
  const opening = Job.open({ prefix: 'veldo-media-', signal });
  // Registered before the first await, since the page does not wait for this request.
  folders.set(id, opening);
  try {
    await opening;
    if (!signal.aborted) await once(signal, 'abort');
  } finally {
    folders.delete(id);
    const job = await opening;
    for (const [fileId, file] of files) if (file.job === job) files.delete(fileId);
    await job.close();
  }
}

export async function createMediaFile(folderId: string, name: string): Promise<string> {
  const job = await folders.get(folderId);
  if (!job) throw new Error('There is no such folder.');
  const { fileId, path } = register(job, extname(safeFileName(name, 'video')));
  await writeFile(path, '');
  return fileId;
}

export async function writeToMediaFile(
  fileId: string,
  position: number,
  part: Uint8Array,
): Promise<void> {
  const file = files.get(fileId);
  if (!file) throw new Error('There is no such file.');
  const handle = await open(file.path, 'r+');
  try {
    // On a disk that is almost full, a write can end early without an error.
    for (let at = 0; at < part.length;) {
      at += (await handle.write(part, at, part.length - at, position + at)).bytesWritten;
    }
  } finally {
    await handle.close();
  }
}

/** Returns where a page's file is. Throws the message if there is none. */
export function locateFile(file: SharedFile | undefined, message: string): LocatedFile {
  const located = file && files.get(file.fileId);
  if (!located) throw new Error(message);
  return located;
}

/** A new video in a job's folder: the path to write it to, and what the page gets once it is written. */
export function newVideo(job: Job, name: string, type: EncodedVideo['type']) {
  const { fileId, path } = register(job, type === 'video/mp4' ? '.mp4' : '.webm');
  return { path, share: (): EncodedVideo => ({ fileId, name, type, url: exposeFile(path) }) };
}

/** The page's name is not used on disk: it may be too long, or invalid on this system. */
function register(job: Job, extension: string) {
  const fileId = randomUUID();
  const path = job.path(`${fileId}${extension.slice(0, 9)}`);
  files.set(fileId, { path, job });
  return { fileId, path };
}
