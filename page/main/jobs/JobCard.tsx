import { useHub } from '#page/hub/store';
import { GeneratingExportModal } from './GeneratingExportModal';
import { GeneratingOverlay } from './GeneratingOverlay';

/** The card of the job in front. Only this component renders again when the job reports progress. */
export function JobCard() {
  const job = useHub((hub) => hub.jobs.find(({ id }) => id === hub.frontJobId));
  if (job?.display.kind === 'generation') return <GeneratingOverlay key={job.id} job={job} />;
  if (job?.display.kind !== 'export') return null;
  return <GeneratingExportModal key={job.id} job={job} format={job.display.format} />;
}
