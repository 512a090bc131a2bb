/** Common actions of notifications. `openGuideAction` is in `page/guides/notification-action.ts`. */
import { desktop } from '#page/outside/desktop';
import { downloadBlob } from '#page/outside/download';
import type { NotificationAction } from './state';

export function retryAction(run: () => unknown): NotificationAction {
  return { kind: 'retry', run };
}

/** Opens an address in the system's browser. */
export function openLinkAction(url: string): NotificationAction {
  return { kind: 'open', run: () => desktop.openExternal(url) };
}

/** Saves a file again. The entry keeps the file in memory until it is cleared. */
export function downloadAction(blob: Blob, fileName: string): NotificationAction {
  return { kind: 'download', run: () => downloadBlob(blob, fileName) };
}
