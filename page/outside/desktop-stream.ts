import { desktop } from './desktop';

/** Opens a stream of a screen or a window, without sound and at its full resolution. */
export async function openDesktopStream(sourceId: string): Promise<MediaStream> {
  await desktop.chooseCaptureSource(sourceId);
  return navigator.mediaDevices.getDisplayMedia({ video: true, audio: false });
}
