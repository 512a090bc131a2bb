/** Plays the page that hands its videos to media jobs. Use it after `isolateMediaJobs`. */
import { afterEach, beforeEach } from 'vitest';
import type { MediaFile, SharedFile } from '#bridge/media';
import { writeToMediaFile, createMediaFile, locateFile, openMediaFolder } from '../shared-files';

const folderId = 'page';
let close = async () => {};

export function openPageFolder(): void {
  beforeEach(() => {
    const controller = new AbortController();
    const closed = openMediaFolder(folderId, controller.signal);
    close = () => {
      controller.abort();
      return closed;
    };
  });
  afterEach(() => close());
}

/** Ends the folder's jobs, as a cancel in the page does. */
export const closePageFolder = () => close();

export async function share({ bufferData, name }: MediaFile): Promise<SharedFile> {
  const fileId = await createMediaFile(folderId, name);
  await writeToMediaFile(fileId, 0, bufferData);
  return { fileId, name };
}

export function pathOf(file: SharedFile): string {
  return locateFile(file, 'The job has returned no file.').path;
}
