/*
 * Looks up the job in front and picks the component that fits its display kind.
 */
import { hideJob } from '#page/hub/jobs/display';
import { useHub } from '#page/hub/store';
import { CloudOperationModal } from './CloudOperationModal';
import { GeneratingExportModal } from './GeneratingExportModal';
import { GeneratingOverlay } from './GeneratingOverlay';

/** The card of the job in front. Only this component renders again when the job reports progress. */
export function JobCard() {
  // Without a front job, or once that job has left the list, this is undefined and the checks
  // below fall through to null.
  const job = useHub((hub) => hub.jobs.find(({ id }) => id === hub.frontJobId));
  // The key gives each job a fresh component, so a minimizing state left by one job does not carry
  // over to the next.
  if (job?.display.kind === 'generation') return <GeneratingOverlay key={job.id} job={job} />;
  if (job?.display.kind === 'cloud') {
    const { title, message } = job.display;
    return (
      <CloudOperationModal
        key={job.id}
        title={title}
        message={message}
        onClose={() => hideJob(job.id)}
      />
    );
  }
  // This also narrows the display type, which makes `format` available below. A job shown as a top
  // message ends here and gets no card.
  if (job?.display.kind !== 'export') return null;
  return <GeneratingExportModal key={job.id} job={job} format={job.display.format} />;
}
