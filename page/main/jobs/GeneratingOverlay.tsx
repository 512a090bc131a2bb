import { handleBackToLibrary } from '#page/guides/library';
import { hideJob } from '#page/hub/jobs/display';
import type { RunningJob } from '#page/hub/jobs/state';
import { Loader } from '#page/ui/Loader';
import { fadingScrim, useMinimize } from './use-minimize';

/** Covers the previous view while a guide is being created. Both ways out lead to the library. */
export function GeneratingOverlay({ job }: { readonly job: RunningJob }) {
  const { isMinimizing, minimize } = useMinimize(() => {
    hideJob(job.id);
    void handleBackToLibrary();
  });
  function handleCancelGeneration() {
    job.cancel();
    void handleBackToLibrary();
  }
  return (
    <div className={`scrim z-dialog overflow-hidden ${isMinimizing ? fadingScrim : ''}`}>
      <Loader
        id="tutorial-generating-view"
        status={job.status}
        progress={job.progress?.total ? job.progress : undefined}
        onBackToLibrary={minimize}
        onCancel={handleCancelGeneration}
      />
    </div>
  );
}
