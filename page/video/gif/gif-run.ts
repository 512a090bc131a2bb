/** A GIF in the making, which can outlive its dialog, and the saving of its file. */
import { messageOf } from '#model/errors';
import type { ExportedFile, ExportInput } from '#page/export/contract';
import { showExportFailure } from '#page/export/failure';
import { downloadAction } from '#page/hub/jobs/actions';
import { addNotification } from '#page/hub/jobs/notifications';
import { waitForUser } from '#page/hub/jobs/owner';
import { type Job, runJob } from '#page/hub/jobs/run-job';
import type { NotificationContent } from '#page/hub/jobs/state';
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
  /** The failure goes under the bell too. */
  onFailed(message: string): void;
}

export function startGifRun(
  input: ExportInput,
  options: Promise<GifOptions>,
  listener: GifListener,
): GifRun {
  const { t } = currentTranslation();
  const controller = new AbortController();
  const { signal } = controller;
  let isInBackground = false;

  async function run({ userId }: Job): Promise<void> {
    try {
      const file = await generateGif(input, await options, signal);
      if (signal.aborted) return;
      if (!isInBackground) return listener.onFinished(file);
      await waitForUser(userId);
      await handleSaveGif(file, userId);
    } catch (cause) {
      if (!signal.aborted) throw cause;
    }
  }
  function fail(cause: unknown): NotificationContent {
    const message = messageOf(cause) || t('app.error.exportFailed');
    if (!isInBackground) listener.onFailed(message);
    return { title: t('app.error.title'), message };
  }
  async function runInJob(): Promise<void> {
    const outcome = await runJob({
      title: t('gifExport.generating'),
      display: { kind: 'bell' },
      run,
      // Saving the file makes an entry of its own.
      completed: () => undefined,
      failed: fail,
    });
    if (isInBackground) showExportFailure('gif', t('app.error.exportFailed'), outcome);
  }
  void runInJob();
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
    const failure = { title: t('app.error.title'), message: t('app.error.exportFailed') };
    addNotification({ status: 'error', ...failure, action }, userId);
  }
}
