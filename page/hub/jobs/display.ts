/** Puts running jobs on screen and takes them off. One card shows at a time; the other jobs are in the background. */
import { useShallow } from 'zustand/react/shallow';
import { currentSession } from '#page/session/session';
import { setTopNotification } from '../messages';
import type { TopMessage } from '../state';
import { changeHub, currentHub, useHub } from '../store';
import { onViewChange, setView } from '../views';
import type { RunningJob } from './state';

/** The top message that a job set last, so that the job removes no other. */
let jobMessage: { readonly jobId: string; readonly message: TopMessage | undefined } | undefined;

/** Whether this user is signed in and may use the program. */
export function isCurrentUser(userId: string): boolean {
  return currentHub().isFullyAuthenticated && currentSession().user?.uid === userId;
}

export function findJob(id: string | undefined): RunningJob | undefined {
  return currentHub().jobs.find((job) => job.id === id);
}

export function hasCard({ display: { kind } }: RunningJob): boolean {
  return kind === 'generation' || kind === 'export' || kind === 'cloud';
}

/** Shows a job's card or its top message. Does nothing if the job has ended or is another user's. */
export function showJob(id: string): void {
  const job = findJob(id);
  if (!job || !isCurrentUser(job.userId)) return;
  const { kind } = job.display;
  if (kind === 'message') showMessage(job);
  if (kind === 'export' || kind === 'cloud') leaveGeneratingView();
  if (kind === 'generation') setView('generating');
  if (hasCard(job)) changeHub({ frontJobId: id });
}

/** Takes a job's own card or top message off the screen. The job runs on. */
export function hideJob(id: string): void {
  const { frontJobId, topNotification } = currentHub();
  if (jobMessage?.jobId === id && jobMessage.message === topNotification) {
    setTopNotification(undefined);
  }
  if (frontJobId !== id) return;
  changeHub({ frontJobId: undefined });
  if (findJob(id)?.display.kind === 'generation') leaveGeneratingView();
}

function showMessage({ id, status, title }: RunningJob): void {
  setTopNotification({ message: status ?? title, type: 'processing', persistent: true });
  jobMessage = { jobId: id, message: currentHub().topNotification };
}

function leaveGeneratingView(): void {
  const { view, previousView, currentGuide } = currentHub();
  // Another user's unsaved guide can be in memory without ever having been on screen.
  const coversGuide = previousView === 'viewer' && currentGuide !== undefined;
  if (view === 'generating') setView(coversGuide ? 'viewer' : 'library');
}

// Whatever takes the view from a generation sends it to the background, and a sign-out does so with every job.
onViewChange((view) => {
  const { jobs, frontJobId } = currentHub();
  if (view === 'auth') jobs.forEach((job) => hideJob(job.id));
  else if (view !== 'generating' && findJob(frontJobId)?.display.kind === 'generation') {
    changeHub({ frontJobId: undefined });
  }
});

/** The jobs that will insert steps into this guide. Each has a `WaitingStep` as its display. */
export function useWaitingJobs(guideId: string): readonly RunningJob[] {
  return useHub(
    useShallow((hub) =>
      hub.jobs.filter(({ display }) => display.kind === 'step' && display.guideId === guideId),
    ),
  );
}
