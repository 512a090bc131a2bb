import type { TextKey } from '#locales/translate';
import { wouldLoseRecording } from '#page/create/recording/safe-copies';
import { releaseGuide } from '#page/guides/open-guide';
import { currentHub } from '#page/hub/store';
import { desktop } from '#page/outside/desktop';
import { ask } from '#page/ui/overlays/modals';
import { plain } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';

let latestRequest = 0;

/** The tray can ask to quit in the middle of a recording. */
export async function handleCloseRequest(): Promise<void> {
  await closeWindow({ isRecording: await desktop.isRecording() });
}

/** Asks before the window closes, whatever requested it, and saves the open guide. The question names what is lost. */
export async function closeWindow({ isRecording = false } = {}): Promise<void> {
  const request = ++latestRequest;
  const losesRecording = isRecording || wouldLoseRecording();
  if ((await confirmClosing(losesRecording)) && (await releaseGuide({ unsavedEdits: 'save' }))) {
    // A recording may have arrived since the question, which then did not mention it.
    if (!losesRecording && wouldLoseRecording()) return closeWindow();
    desktop.forceWindowClose();
  }
  // A question that a later request has replaced says nothing about whether the user stays.
  else if (request === latestRequest) desktop.cancelWindowClose();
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

/** What closing would lose besides recordings, whichever user it belongs to. */
function otherLosses(): readonly TextKey[] {
  const { dialogs, jobs } = currentHub();
  const losses: TextKey[] = [];
  if (dialogs.some(({ name }) => name === 'imageEditor'))
    losses.push('modals.confirmClose.imageEditorOpen');
  // If a recording would be lost with its job, the question says so already.
  if (jobs.some((job) => !job.holdsOnlyCopy || !wouldLoseRecording()))
    losses.push('modals.confirmClose.workRunning');
  return losses;
}
