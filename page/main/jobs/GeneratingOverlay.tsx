/*
 * Wraps the loader for a guide in a full scrim and decides which ways out it offers. Going to the
 * background hides the job and leaves it running, while cancelling asks first, aborts the job and
 * ends a running tutorial.
 */
import { handleBackToLibrary } from '#page/guides/library';
import { hideJob } from '#page/hub/jobs/display';
import { confirmCancellingJob } from '#page/hub/jobs/only-copies';
import type { RunningJob } from '#page/hub/jobs/state';
import { endTutorial, useTutorial } from '#page/hub/tutorial';
import { Loader } from '#page/ui/Loader';
import { tutorialTargets } from '#page/ui/tutorial-targets';
import { fadingScrim, useMinimize } from './use-minimize';

/** Covers the previous view while a guide is being created. Both ways out lead to the library. */
export function GeneratingOverlay({ job }: { readonly job: RunningJob }) {
  // During the tutorial the loader gets no `onBackToLibrary`, so cancelling is the way out that
  // remains.
  const isInTutorial = useTutorial(({ step }) => step !== 'IDLE');
  const { isMinimizing, minimize } = useMinimize(() => {
    hideJob(job.id);
    void handleBackToLibrary();
  });
  async function handleCancelGeneration() {
    // The question comes before any change, so a refusal leaves the job, the tutorial and the view
    // as they were.
    if (!(await confirmCancellingJob(job))) return;
    job.cancel();
    if (isInTutorial) endTutorial({ isExit: true });
    await handleBackToLibrary();
  }
  return (
    <div className={`scrim z-dialog overflow-hidden ${isMinimizing ? fadingScrim : ''}`}>
      <Loader
        id={tutorialTargets.generationCard}
        status={job.status}
        progress={job.progress?.total ? job.progress : undefined}
        onBackToLibrary={isInTutorial ? undefined : minimize}
        onCancel={() => void handleCancelGeneration()}
      />
    </div>
  );
}
