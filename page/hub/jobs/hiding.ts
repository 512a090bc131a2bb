/**
 * Blurs and crops reach a guide's pictures in the background. Until they have ended, those pictures still show what the
 * user has hidden, so whatever exports, publishes or copies the guide waits for them.
 */
import { closeDialog, openDialog } from '../dialogs';
import { currentHub, type Hub, onHubChange, waitForHub } from '../store';
import type { RunningJob } from './state';

/** The oldest job that hides something in one of these guides, or in one frame of theirs. */
export function hidingJob(
  { jobs }: Hub,
  guideIds: readonly string[],
  frameIndex?: number,
): RunningJob | undefined {
  const isConcerned = ({ hidesInGuide: id, sparedFrame }: RunningJob) =>
    id !== undefined &&
    guideIds.includes(id) &&
    (frameIndex === undefined || frameIndex !== sparedFrame);
  return jobs.find(isConcerned);
}

export function isHiding(guideIds: readonly string[], frameIndex?: number): boolean {
  return hidingJob(currentHub(), guideIds, frameIndex) !== undefined;
}

/**
 * Waits behind a dialog, so that nothing is started twice. Resolves to false if the user has cancelled, or if the work
 * that waits is no longer wanted.
 */
export function waitForHiding(
  guideIds: readonly string[],
  isWanted: () => boolean = () => true,
  frameIndex?: number,
): Promise<boolean> {
  if (!isHiding(guideIds, frameIndex)) return Promise.resolve(true);
  return new Promise((resolve) => {
    const unsubscribe = onHubChange(() => {
      if (!isWanted()) end(false);
      else if (!isHiding(guideIds, frameIndex)) end(true);
    });
    openDialog('hidingWait', { guideIds, frameIndex }, () => end(false));
    function end(hasEnded: boolean) {
      unsubscribe();
      resolve(hasEnded);
      closeDialog('hidingWait');
    }
  });
}

/** For work that shows by itself that it is going on. Rejects when the signal is aborted. */
export function hidingEnded(guideIds: readonly string[], signal?: AbortSignal): Promise<void> {
  return waitForHub(() => !isHiding(guideIds), signal);
}
