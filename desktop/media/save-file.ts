/*
 * Asks the user where an exported video should go and copies it there by way of a part file. The
 * source is checked before the dialog opens, and the copy starts only after a path was chosen. A
 * failure at either stage is logged and returned as a result, so callers have no rejection to
 * handle.
 */
import { copyFile, rm } from 'node:fs/promises';
import { type SaveDialogOptions, dialog } from 'electron';
import type { SaveFileResult } from '#bridge/media';
import { messageOf } from '#model/errors';
import { log } from '../shell/log';
import { partPathOf, putInPlace } from '../shell/part-file';
import { mainWindow } from '../windows/main-window';
import { safeFileName } from './files';
import { isPreviewFile } from './mp4/preview';

/** Asks where to save a finished MP4, and copies it there. Never rejects. */
export async function saveFileTo(
  sourcePath: string,
  defaultFileName: string,
): Promise<SaveFileResult> {
  try {
    if (!isPreviewFile(sourcePath)) throw new Error('This file is not an exported video.');
    const options: SaveDialogOptions = {
      defaultPath: safeFileName(defaultFileName, 'video.mp4'),
      filters: [{ name: 'Video', extensions: ['mp4'] }],
    };
    const window = mainWindow();
    const { canceled, filePath } = await (window
      ? dialog.showSaveDialog(window, options)
      : dialog.showSaveDialog(options));
    // A cancel has no `error`, which sets it apart from a copy that failed.
    if (canceled || !filePath) return { success: false };
    await replaceWithCopy(filePath, sourcePath);
    log(`[video] File saved to: ${filePath}`);
    return { success: true, savedPath: filePath };
  } catch (error) {
    log(`[video] Save file error: ${messageOf(error)}`);
    return { success: false, error: messageOf(error) };
  }
}

async function replaceWithCopy(path: string, sourcePath: string): Promise<void> {
  const partPath = partPathOf(path);
  try {
    await copyFile(sourcePath, partPath);
    await putInPlace(partPath, path);
  } catch (error) {
    // With `force`, a part file that was never created raises no second error that would hide the
    // first.
    await rm(partPath, { force: true });
    throw error;
  }
}
