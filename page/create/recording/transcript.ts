import type { TextKey } from '#locales/translate';
import type { FinishedRecording } from '#model/capture/records';
import { messageOf } from '#model/errors';
import { addNotification } from '#page/hub/jobs/notifications';
import { waitForUser } from '#page/hub/jobs/owner';
import type { Job } from '#page/hub/jobs/run-job';
import { isAiUnavailable, transcribeAudio, usesEmbeddedAiService } from '#page/outside/ai';
import { currentTranslation } from '#page/ui/text/translation';

/**
 * What was said during a recording. It is empty if there is no sound; and, with a notification that says why, if
 * the sound is too long or the service cannot transcribe.
 */
export async function transcriptOf(
  { result: { file, hasAudio }, withAudio, language }: FinishedRecording,
  job: Job,
  tooLargeMessage: TextKey,
): Promise<string> {
  if (!withAudio || !hasAudio || !file) return '';
  const { t } = currentTranslation();
  function skip(title: TextKey, message: TextKey): string {
    addNotification({ status: 'error', title: t(title), message: t(message) }, job.userId);
    return '';
  }
  const skipAsUnavailable = () =>
    skip('aiService.noTranscriptTitle', 'aiService.noTranscriptMessage');
  if (usesEmbeddedAiService()) return skipAsUnavailable();

  job.report({ status: t('app.loader.aiGeneratingTranscript') });
  await waitForUser(job.userId, job.signal);
  try {
    return await transcribeAudio(file, language, job.signal);
  } catch (cause) {
    job.signal.throwIfAborted();
    if (isAiUnavailable(cause)) return skipAsUnavailable();
    if (!/413|payload too large/i.test(messageOf(cause))) throw cause;
    return skip('notifications.audioTooLargeTitle', tooLargeMessage);
  }
}
