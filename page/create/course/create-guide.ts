/** The course that every way of making a guide takes: release the open guide, work, store, log, and open or fail. */
import type { Guide } from '#model/guide/guide';
import { normalizeTags } from '#model/guide/library/tags';
import { type GuideContent, newGuide } from '#model/guide/new-guide';
import { isIdle, openIfIdle } from '#page/guides/idle';
import { openGuideAction } from '#page/guides/notification-action';
import { addGuide, currentAuthor } from '#page/guides/open-guide';
import { retryAction } from '#page/hub/jobs/actions';
import { pulseBell, removeNotification } from '#page/hub/jobs/notifications';
import { type Job, type Outcome, runJob } from '#page/hub/jobs/run-job';
import type { NotificationContent } from '#page/hub/jobs/state';
import { setError } from '#page/hub/messages';
import { activeFolderId } from '#page/hub/new-guide-defaults';
import type { Recovery } from '#page/hub/state';
import { currentHub } from '#page/hub/store';
import { setView } from '#page/hub/views';
import { isAiUnavailable } from '#page/outside/ai';
import { isDiskFull } from '#page/outside/disk-full';
import { currentSession } from '#page/session/session';
import { logUsage } from '#page/session/usage';
import { currentTranslation } from '#page/ui/text/translation';
import { showFailure, takeForeground } from './foreground';

/** What sets one way of making a guide apart from the others. */
export interface Way {
  /** The title and message of the notification while it runs. */
  readonly title: string;
  readonly message?: string;
  /** Does the work. Its tags take the spellings that the library has. */
  run(job: Job): Promise<GuideContent>;
  /** Works on after the guide is stored, through `changeGuide`. A cancel leaves the guide stored, and unopened. */
  afterStoring?(guide: Guide, job: Job): Promise<unknown>;
  /** A last change before storing, which can no longer be cancelled. */
  finish?(guide: Guide, job: Job): Promise<Guide>;

  /** The guide goes into the folder that the library shows at the start. */
  readonly inActiveFolder?: boolean;
  /** Logs "guide_created". Defaults to true. */
  readonly logsUsage?: boolean;
  /** Nobody has asked for it just now, so a user who is busy stays where they are. */
  readonly startsByItself?: boolean;
  /** Runs without the card, and leaves the view alone until the guide opens. */
  readonly withoutCard?: boolean;
  /** The source is a recording that exists nowhere else. */
  readonly holdsOnlyCopy?: boolean;

  /** The final notification, in place of "Guide ready". It still leads to the guide. */
  readonly completed?: Pick<NotificationContent, 'title' | 'message'>;
  /** The titles of the notification and of the error view after a failure, in place of the general ones. */
  readonly failureTitle?: string;
  readonly errorViewTitle?: string;
  /** A failure in the background takes the editor too, if nothing is being edited there. */
  readonly reportsOverEditor?: boolean;
  /** What "Retry" does after a failure. Defaults to taking the same way again. */
  readonly retry?: () => unknown;
  /** The choices of the error view, in place of "Retry" alone. */
  readonly recovery?: Recovery;
}

/** Makes a guide for the signed-in user, and shows the outcome. Never rejects; undefined if nobody is signed in. */
export async function createGuide(way: Way): Promise<Outcome<Guide> | undefined> {
  const { t } = currentTranslation();
  const userId = currentSession().user?.uid;
  if (!userId || !currentHub().isFullyAuthenticated) {
    setError(t('app.error.mustLogin'));
    setView('auth');
    return undefined;
  }
  const toRecord = recordBuilder(userId, way);
  let mayTakeView = true;

  const outcome: Outcome<Guide> = await runJob<Guide>({
    title: way.title,
    message: way.message,
    display: { kind: way.withoutCard ? 'bell' : 'generation' },
    inBackground: true,
    holdsOnlyCopy: way.holdsOnlyCopy,
    async run(job) {
      if (!way.withoutCard) mayTakeView = await takeForeground(job, way.startsByItself);
      return store(toRecord(await way.run(job)), way, job);
    },
    completed: (guide) => ({
      ...(way.completed ?? { title: t('notifications.completedTitle', guide.title) }),
      action: openGuideAction(guide.id),
    }),
    failed: (cause) => ({
      title: way.failureTitle ?? t('notifications.errorTitleGeneric'),
      message: failureMessage(cause),
      action: canRetry(way, cause) ? retryAction(retry) : undefined,
    }),
  });
  function retry(): unknown {
    // Its notification goes, so that no second press makes a second guide.
    if (!way.recovery) removeNotification(outcome.notificationId);
    return way.retry ? way.retry() : createGuide(way);
  }

  if (outcome.status === 'cancelled' || !outcome.isOwnerPresent) return outcome;
  if (!mayTakeView && !outcome.wasInFront) pulseBell();
  else if (outcome.status === 'completed') await openIfIdle(outcome.result);
  else await reportFailure(way, userId, outcome, () => void retry());
  return outcome;
}

/** What a failure says to the user. */
export function failureMessage(cause: unknown): string {
  if (isDiskFull(cause)) return currentTranslation().t('mediaFailure.diskFull');
  return (cause instanceof Error && cause.message) || currentTranslation().t('app.error.unknown');
}

/** A recording or video can go on without a missing AI service; nothing else can. */
function canRetry({ recovery }: Way, cause: unknown): boolean {
  return recovery !== undefined || !isAiUnavailable(cause);
}

/** Reads author, folder and spellings now: by the end of the work, someone else may be signed in. */
function recordBuilder(userId: string, way: Way): (content: GuideContent) => Guide {
  const author = currentAuthor();
  const folderId = way.inActiveFolder ? activeFolderId() : null;
  const { guides } = currentHub();
  return (content) =>
    newGuide(
      { folderId, ...content, tags: normalizeTags(content.tags, guides) },
      { userId, author, now: new Date() },
    );
}

async function store(record: Guide, way: Way, job: Job): Promise<Guide> {
  if (way.afterStoring) job.signal.throwIfAborted();
  else job.commit();
  const finished = (await way.finish?.(record, job)) ?? record;
  const guide = await addGuide(finished, { checksFolder: true });
  if (way.logsUsage !== false) logUsage('guide_created', guide);
  await way.afterStoring?.(guide, job);
  return guide;
}

async function reportFailure(
  way: Way,
  userId: string,
  { cause, wasInFront }: Extract<Outcome<Guide>, { status: 'failed' }>,
  onRetry: () => void,
): Promise<void> {
  const title = way.errorViewTitle ?? currentTranslation().t('loader.errorTitle');
  const details = failureMessage(cause);
  if (way.withoutCard) return setError(title, details);
  const isOverEditor = () => way.reportsOverEditor && currentHub().view === 'viewer';
  if (wasInFront || (isOverEditor() && (await isIdle(userId)) && isOverEditor())) {
    // These are all there is to say.
    if (isAiUnavailable(cause) || isDiskFull(cause)) {
      return showFailure({ title: details, details: '', recovery: way.recovery });
    }
    return showFailure({ title, details, recovery: way.recovery ?? { onRetry } });
  }
  pulseBell();
}
