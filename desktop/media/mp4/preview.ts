/** The copy of a finished MP4 that outlives its job, to be played, saved and uploaded. */
import { constants, copyFile, mkdtemp, rm, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { Mp4AssemblyResult } from '#bridge/media';
import { messageOf } from '#model/errors';
import { log } from '../../shell/log';
import { exposeFile } from '../../shell/pages/page-scheme';
import { largeFilesFolder } from '../job';

const bytesPerMegabyte = 1024 * 1024;

const previewFiles = new Set<string>();

/** Whether a path that a page names is an MP4 that was made in this run. No other may be read for it. */
export function isPreviewFile(path: string): boolean {
  return previewFiles.has(path);
}

export async function returnFinalFile(file: string): Promise<Mp4AssemblyResult> {
  await logSize(file);
  let folder: string | undefined;
  try {
    folder = await mkdtemp(join(largeFilesFolder(), 'veldo-preview-'));
    const filePath = join(folder, `veldo_video_preview_${Date.now()}.mp4`);
    await copyFile(file, filePath, constants.COPYFILE_FICLONE);
    log(`[video] Preview copy saved to: ${filePath}`);
    previewFiles.add(filePath);
    return { filePath, url: exposeFile(filePath), type: 'video/mp4' };
  } catch (cause) {
    log(`[video] Preview copy error: ${messageOf(cause)}`);
    if (folder) await rm(folder, { recursive: true, force: true });
    throw new Error(`Failed to write the finished video: ${messageOf(cause)}`, { cause });
  }
}

async function logSize(file: string): Promise<void> {
  try {
    const { size } = await stat(file);
    const megabytes = (size / bytesPerMegabyte).toFixed(2);
    log(`[video] returnFinalFile: ${basename(file)}, size=${size} bytes (${megabytes} MB)`);
  } catch (error) {
    log(`[video] returnFinalFile stat error: ${messageOf(error)}`);
  }
}
