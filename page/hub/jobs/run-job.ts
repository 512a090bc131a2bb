/** Long work. Each job has its own cancel signal, its own progress and its own entry under the bell. */
import { messageOf } from '#model/errors';
import { currentSession } from '#page/session/session';
import { failOnClosedMedia } from '../closed-media';
import { dismissError, setError } from '../messages';
import { changeHub, currentHub } from '../store';
import { findJob, hideJob, isCurrentUser, showJob } from './display';
import { addNotification, removeNotification, updateNotification } from './notifications';
import type { Display, JobReport, NotificationContent, RunningJob } from './state';

/** What the work gets. Layers below the hub are passed only `signal` and a progress callback. */
export interface Job {
  /** The id of its entry under the bell, too. */
  readonly id: string;
  /** The user who started it. Store the result under this id, whoever is signed in by then. */
  readonly userId: string;
  readonly signal: AbortSignal;
  /** Updates the card or top message. A field that is left out stays, and `undefined` clears it. */
  report(change: JobReport): void;
  /** Updates the entry under the bell, which becomes unread. */
  notify(change: Partial<Pick<NotificationContent, 'title' | 'message'>>): void;
  /** Brings the card back from the background, for a new stage of the work. */
  show(): void;
  /** Call it before the first lasting effect. It throws if cancelled; after it, a cancel only closes the card. */
  commit(): void;
}

export interface JobSpec<T> {
  /** The title and message of the entry while the job runs. */
  readonly title: string;
  readonly message?: string;
  /** A generation covers the open guide without saving it: call `closeGuide` first. */
  readonly display: Display;
  /** The id of the guide whose pictures it blurs or crops: exports of that guide wait for it. */
  readonly hidesInGuide?: string;
  /** The frame of that guide on which the blur was drawn: it has it already. */
  readonly sparedFrame?: number;
  /** Starts without its card. */
  readonly inBackground?: boolean;
  /**
   * It works on a recording that is lost with it: a cancel asks first, and "Clear All" keeps its entry. If it fails
   * with an action, that entry holds the recording from then on.
   */
  readonly holdsOnlyCopy?: boolean;
  run(job: Job): Promise<T>;
  /** The final entry, "completed" by default. Undefined removes the entry. */
  completed(result: T): NotificationContent | undefined;
  /** The final entry, "error" by default. The cause has been logged. */
  failed(cause: unknown): NotificationContent;
  /** The final entry, "error" by default. Without it, a cancel removes the entry. */
  readonly cancelled?: NotificationContent;
}

type Ending<T> =
  | { readonly status: 'completed'; readonly result: T }
  | { readonly status: 'failed'; readonly cause: unknown }
  | { readonly status: 'cancelled' };

export type Outcome<T> = Ending<T> & {
  /** Its card was on screen when it ended. Only then may a failure take the view. */
  readonly wasInFront: boolean;
  /** Its user is still signed in. If not, nothing of it may open or show. */
  readonly isOwnerPresent: boolean;
  readonly notificationId: string;
};

/** Runs work as a job of the signed-in user, and resolves when the work has stopped. Never rejects. */
export async function runJob<T>(spec: JobSpec<T>): Promise<Outcome<T>> {
  const { id, job, abort } = startJob(spec);
  const ending = await settle(spec, job);
  // Some of the work may go on after a failure.
  if (ending.status === 'failed') abort();
  const wasInFront = currentHub().frontJobId === id;
  const isOwnerPresent = isCurrentUser(job.userId);
  // A cancelled job has left both lists already.
  if (ending.status !== 'cancelled') {
    const entry = finalEntry(spec, ending);
    endJob(id, entry);
    if (ending.status === 'failed' && wasInFront && isOwnerPresent) showFailedTransfer(spec, entry);
  }
  return { ...ending, wasInFront, isOwnerPresent, notificationId: id };
}

/** Without this, the card would close as after a success. Generations and exports show their failures themselves. */
function showFailedTransfer<T>(
  { title, display }: JobSpec<T>,
  entry: NotificationContent | undefined,
): void {
  if (entry && display.kind === 'cloud')
    setError(entry.title, entry.message, { key: failureKey(title) });
}

const failureKey = (title: string) => `job: ${title}`;

function startJob<T>(spec: JobSpec<T>) {
  const { title, message, display, hidesInGuide, sparedFrame, holdsOnlyCopy = false } = spec;
  const userId = currentSession().user?.uid ?? '';
  const id = addNotification({ title, message, status: 'processing', holdsOnlyCopy }, userId);
  const controller = new AbortController();
  let isCommitted = false;

  function cancel(): void {
    if (isCommitted) return hideJob(id);
    if (!findJob(id)) return;
    endJob(id, spec.cancelled && { status: 'error', ...spec.cancelled });
    controller.abort();
  }
  dismissError(failureKey(title));
  const shown = { id, userId, title, display, hidesInGuide, sparedFrame, holdsOnlyCopy };
  const running: RunningJob = { ...shown, cancel };
  changeHub({ jobs: [...currentHub().jobs, running] });
  if (!spec.inBackground) showJob(id);

  const job: Job = {
    id,
    userId,
    signal: controller.signal,
    report: (change) => report(id, change),
    notify(change) {
      if (findJob(id)) updateNotification(id, change);
    },
    show: () => showJob(id),
    commit() {
      controller.signal.throwIfAborted();
      isCommitted = true;
    },
  };
  return { id, job, abort: () => controller.abort() };
}

/** Only the job's own signal makes a cancel: the database, too, fails with an "AbortError". */
async function settle<T>(spec: JobSpec<T>, job: Job): Promise<Ending<T>> {
  try {
    const result = await failOnClosedMedia(spec.run(job));
    return job.signal.aborted ? { status: 'cancelled' } : { status: 'completed', result };
  } catch (cause) {
    if (job.signal.aborted) return { status: 'cancelled' };
    console.error(`[job] "${spec.title}" failed:`, cause);
    return { status: 'failed', cause };
  }
}

function report(id: string, change: JobReport): void {
  const job = findJob(id);
  if (!job) return;
  const changed = { ...job, ...change };
  changeHub({ jobs: currentHub().jobs.map((other) => (other === job ? changed : other)) });
  if (job.display.kind === 'message') showJob(id);
}

function finalEntry<T>(
  spec: JobSpec<T>,
  ending: Exclude<Ending<T>, { status: 'cancelled' }>,
): NotificationContent | undefined {
  try {
    if (ending.status === 'completed') {
      const content = spec.completed(ending.result);
      return content && { status: 'completed', ...content };
    }
    const content = spec.failed(ending.cause);
    const holdsOnlyCopy = spec.holdsOnlyCopy && content.action !== undefined;
    return { status: 'error', holdsOnlyCopy, ...content };
  } catch (cause) {
    console.error(`[job] "${spec.title}" could not describe its outcome:`, cause);
    return { status: 'error', title: spec.title, message: messageOf(cause) };
  }
}

function endJob(id: string, entry: NotificationContent | undefined): void {
  hideJob(id);
  changeHub({ jobs: currentHub().jobs.filter((job) => job.id !== id) });
  if (entry) updateNotification(id, { message: undefined, holdsOnlyCopy: false, ...entry });
  else removeNotification(id);
}
