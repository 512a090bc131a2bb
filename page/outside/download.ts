import { type DownloadEnd, desktop } from './desktop';

/**
 * Saves a file through the desktop process, which decides where it goes and tells the user of a failed write.
 * Resolves when the download has ended: the file exists only if `state` is "completed".
 */
export function downloadBlob(blob: Blob, fileName: string): Promise<DownloadEnd> {
  return new Promise((resolve) => {
    const address = URL.createObjectURL(blob);
    const unsubscribe = desktop.onDownloadEnded((end) => {
      if (end.address !== address) return;
      unsubscribe();
      URL.revokeObjectURL(address);
      resolve(end);
    });
    const link = document.createElement('a');
    link.href = address;
    link.download = fileName;
    link.click();
  });
}
