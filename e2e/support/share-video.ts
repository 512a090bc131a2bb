import type { Page } from 'playwright-core';
import type { SharedFile } from '#bridge/media';

/** Hands a small video to the desktop process as pages do. Its folder stays open as long as the page. */
export async function shareVideo(page: Page, video: Uint8Array): Promise<SharedFile> {
  const fileId = await page.evaluate(async (bytes) => {
    const folderId = crypto.randomUUID();
    // Below `page/outside`, a long request takes an id in place of a signal.
    void desktopApi?.openMediaFolder?.(folderId, folderId as never);
    const id = await desktopApi?.createMediaFile?.(folderId, 'video.webm');
    await desktopApi?.writeToMediaFile?.(id ?? '', 0, Uint8Array.from(bytes));
    return id ?? '';
  }, Array.from(video));
  return { fileId, name: 'video.webm' };
}
