import type { TextKey } from '#locales/translate';
import { withTimeout } from '#model/with-timeout';
import { discardImageEditor } from '#page/guides/image-editor';
import { releaseGuide } from '#page/guides/open-guide';
import type { RunningJob } from '#page/hub/jobs/state';
import { hasUnsavedSettings } from '#page/hub/settings-screen';
import { currentHub } from '#page/hub/store';
import { desktop } from '#page/outside/desktop';
import {
  removeRecording,
  runningRecordings,
  waitForEnd,
} from '#page/outside/recordings/recordings';
import { finishSaving } from '#page/settings/design/autosave';
import { ask } from '#page/ui/overlays/modals';
import { plain } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';

/** The window closes even if the recording cannot be deleted in this time. */
const discardTimeoutMs = 5000;
/** A running crop has to end before it can be taken back. */
const takeBackTimeoutMs = 20_000;
/** Offline, no save ends before the connection is back. By then it is on disk, and is sent after the next start. */
const templatesTimeoutMs = 1000;

let latestRequest = 0;

/** The tray can ask to quit in the middle of a recording. */
export async function handleCloseRequest(): Promise<void> {
  await closeWindow({ isRecording: await desktop.isRecording() });
}

/**
 * Asks before the window closes, whatever requested it, and saves the open guide. The question names what is lost: a
 * finished recording is on disk, and offered at the next start.
 */
export async function closeWindow({ isRecording = false } = {}): Promise<void> {
  const request = ++latestRequest;
  const isConfirmed = await confirmClosing(isRecording);
  // Before the guide is saved: what reaches it during this wait would be lost.
  if (isConfirmed)
    await withTimeout(finishSaving(), templatesTimeoutMs, 'Offline').catch(() => undefined);
  if (isConfirmed && (await releaseGuide({ unsavedEdits: 'save' }))) {
    if (isRecording) await discardRunningRecording();
    // Not earlier: until then the user may stay, with the drawing as it is.
    await withTimeout(discardImageEditor(), takeBackTimeoutMs, 'Crops are still running').catch(
      (cause: unknown) => console.error('[Editor] A mass crop was not taken back:', cause),
    );
    desktop.forceWindowClose();
  }
  // A question that a later request has replaced says nothing about whether the user stays.
  else if (request === latestRequest) desktop.cancelWindowClose();
}

async function discardRunningRecording(): Promise<void> {
  const discard = async () => {
    const ids = await runningRecordings();
    desktop.cancelRecording();
    for (const id of ids) {
      await waitForEnd(id);
      await removeRecording(id);
    }
  };
  await withTimeout(discard(), discardTimeoutMs, 'The deletion takes too long').catch(
    (cause: unknown) => console.error('The discarded recording is still on disk', cause),
  );
}

async function confirmClosing(losesRecording: boolean): Promise<boolean> {
  const { t } = currentTranslation();
  const warnings = otherLosses();
  const question = losesRecording
    ? 'recorder.discardConfirmMessage'
    : 'modals.confirmClose.message';
  const answer = await ask({
    key: 'close-window',
    type: 'question',
    title: t('modals.confirmClose.title'),
    message: plain([t(question), ...warnings.map((key) => t(key))].join('\n\n')),
    confirmText: t(losesRecording ? 'recorder.discardConfirm' : 'common.yes'),
    cancelText: t('common.no'),
    isDestructive: losesRecording || warnings.length > 0,
  });
  return answer === 'confirmed';
}

/** What closing would lose besides a recording, whichever user it belongs to. */
function otherLosses(): readonly TextKey[] {
  const { dialogs, dictation, jobs, notifications } = currentHub();
  const losses: TextKey[] = [];
  if (dialogs.some(({ name }) => name === 'imageEditor'))
    losses.push('modals.confirmClose.imageEditorOpen');
  if (dictation) losses.push('dictation.unfinished');
  if (hasUnsavedSettings()) losses.push('modals.confirmClose.settingsUnsaved');
  if (notifications.some((entry) => entry.holdsUnsavedVideo))
    losses.push('modals.confirmClose.videosUnsaved');
  const isHiding = ({ hidesInGuide }: RunningJob) => hidesInGuide !== undefined;
  if (jobs.some(isHiding)) losses.push('modals.confirmClose.hidingRunning');
  if (!jobs.every(isHiding)) losses.push('modals.confirmClose.workRunning');
  return losses;
}
