import { type DownloadEnd, desktop } from './desktop';

/**
 * Saves a file where the user wants it, and tells how that ended. Claim success only after "completed": the user
 * can cancel the question for a folder, and a disk can be full.
 */
export function saveFile(content: Blob, fileName: string): Promise<DownloadEnd> {
  const address = URL.createObjectURL(content);
  return new Promise((resolve) => {
    const stopListening = desktop.onDownloadEnded((end) => {
      if (end.address !== address) return;
      stopListening();
      URL.revokeObjectURL(address);
      resolve(end);
    });
    const link = document.createElement('a');
    link.href = address;
    link.download = fileName;
    link.click();
  });
}
