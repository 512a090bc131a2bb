/** A GIF in the making, which can outlive its dialog, and the saving of its file. */
import { messageOf } from '#model/errors';
import type { ExportedFile, ExportInput } from '#page/export/contract';
import { downloadAction } from '#page/hub/jobs/actions';
import { addNotification } from '#page/hub/jobs/notifications';
import { waitForUser } from '#page/hub/jobs/owner';
import type { NotificationAction } from '#page/hub/jobs/state';
import { downloadBlob } from '#page/outside/download';
import { currentSession } from '#page/session/session';
import { currentTranslation } from '#page/ui/text/translation';
import { generateGif, type GifOptions } from './generate';

export interface GifRun {
  /** Stops the run, unless it has been sent to the background. */
  cancel(): void;
  /** The finished file is then downloaded, and the listener hears no more. */
  continueInBackground(): void;
}

interface GifListener {
  onFinished(file: ExportedFile): void;
  /** The failure is under the bell already. */
  onFailed(message: string): void;
}

export function startGifRun(
  input: ExportInput,
  options: Promise<GifOptions>,
  listener: GifListener,
): GifRun {
  const userId = currentSession().user?.uid;
  const controller = new AbortController();
  const { signal } = controller;
  let isInBackground = false;

  async function run(): Promise<void> {
    const file = await generateGif(input, await options, signal);
    if (signal.aborted) return;
    if (!isInBackground) return listener.onFinished(file);
    if (userId) await waitForUser(userId);
    await handleSaveGif(file, userId);
  }
  function fail(cause: unknown): void {
    if (signal.aborted) return;
    console.error('The GIF could not be generated:', cause);
    const message = messageOf(cause) || currentTranslation().t('app.error.exportFailed');
    notifyFailure(message, userId);
    if (!isInBackground) listener.onFailed(message);
  }
  run().catch(fail);
  return {
    cancel() {
      if (!isInBackground) controller.abort();
    },
    continueInBackground() {
      isInBackground = true;
    },
  };
}

/** Downloads the file. The notification holds it, also when the download was cancelled or failed. Never rejects. */
export async function handleSaveGif(
  { blob, fileName }: ExportedFile,
  userId = currentSession().user?.uid,
): Promise<void> {
  const { t } = currentTranslation();
  const action = downloadAction(blob, fileName);
  try {
    const isSaved = (await downloadBlob(blob, fileName)).state === 'completed';
    const title = t(isSaved ? 'notifications.exportCompleted' : 'export.notSaved', fileName);
    addNotification({ status: isSaved ? 'success' : 'error', title, action }, userId);
  } catch (error) {
    console.error('The download of the GIF could not be started:', error);
    notifyFailure(t('app.error.exportFailed'), userId, action);
  }
}

function notifyFailure(message: string, userId?: string, action?: NotificationAction): void {
  const title = currentTranslation().t('app.error.title');
  addNotification({ status: 'error', title, message, action }, userId);
}
