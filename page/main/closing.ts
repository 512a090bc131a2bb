import { releaseGuide } from '#page/guides/open-guide';
import { holdsOnlyCopy } from '#page/hub/jobs/only-copies';
import { ask } from '#page/ui/overlays/modals';
import { desktop } from '#page/outside/desktop';
import { message } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';

let latestRequest = 0;

/** The tray can ask to quit in the middle of a recording. */
export async function handleCloseRequest(): Promise<void> {
  await closeWindow({ isRecording: await desktop.isRecording() });
}

/** Asks before the window closes, whatever requested it, and saves the open guide. Recordings are lost. */
export async function closeWindow({ isRecording = false } = {}): Promise<void> {
  const request = ++latestRequest;
  const { t } = currentTranslation();
  const isDestructive = isRecording || holdsOnlyCopy();
  const answer = await ask({
    key: 'close-window',
    type: 'question',
    title: t('modals.confirmClose.title'),
    message: message(
      t,
      isDestructive ? 'recorder.discardConfirmMessage' : 'modals.confirmClose.message',
    ),
    confirmText: t(isDestructive ? 'recorder.discardConfirm' : 'common.yes'),
    cancelText: t('common.no'),
    isDestructive,
  });
  if (answer === 'confirmed' && (await releaseGuide({ unsavedEdits: 'save' })))
    desktop.forceWindowClose();
  // A question that a later request has replaced says nothing about whether the user stays.
  else if (request === latestRequest) desktop.cancelWindowClose();
}
