/*
 * Tells whether a guide has recordings and opens their export dialog, or an error message if there
 * are none. The check is separate so that other callers can ask it before they offer the recorded
 * video.
 */
import type { Guide } from '#model/guide/guide';
import { openDialog } from '#page/hub/dialogs';
import { showModal } from '#page/ui/overlays/modals';
import { message } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import type { ExportInput } from './contract';

export function hasRecordings(guide: Guide): boolean {
  // A missing list and an empty one both count as no recording.
  return Boolean(guide.videoFiles?.length);
}

/** Opens the options of the recorded video, or says that the guide has no recording. */
export function openRecordedVideoDialog(input: ExportInput): void {
  if (hasRecordings(input.guide)) {
    openDialog('videoOriginalExport', { input });
    return;
  }
  const { t } = currentTranslation();
  showModal({
    type: 'error',
    title: t('app.error.title'),
    message: message(t, 'app.error.noOriginalVideo'),
  });
}
