/** The recording on disk from which a guide is made. */
import type { FinishedRecording } from '#model/capture/records';
import type { Attempt, OnSettled } from '../course/attempts';
import { withoutAi } from './describe';

export interface StoredSource {
  readonly reopen?: () => Promise<FinishedRecording | undefined>;
  readonly onSettled?: OnSettled;
}

export async function reopenVideo({ reopen }: StoredSource): Promise<File | undefined> {
  return (await reopen?.())?.result.file;
}

/**
 * Returns the recording as an attempt needs it, with its pictures read anew: when a full disk has closed the database,
 * Chromium never ends reading an older one.
 */
export async function recordingFor(
  attempt: Attempt,
  recording: FinishedRecording,
  { reopen }: StoredSource,
): Promise<FinishedRecording> {
  const latest = (await reopen?.()) ?? recording;
  return attempt.withoutAi ? withoutAi(latest) : latest;
}
