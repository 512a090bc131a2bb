/**
 * Sees a recording or a video file through to its one guide: it waits for its user and for the network, and can
 * be tried again after a failure. Whenever no job works on it, a notification holds it.
 */
import { retryAction } from '#page/hub/jobs/actions';
import {
  addNotification,
  onNotificationRemoved,
  pulseBell,
  removeNotification,
  updateNotification,
} from '#page/hub/jobs/notifications';
import { waitForUser } from '#page/hub/jobs/owner';
import type { Outcome } from '#page/hub/jobs/run-job';
import type { NotificationContent } from '#page/hub/jobs/state';
import type { Recovery } from '#page/hub/state';
import { changeHub, currentHub } from '#page/hub/store';
import { setView } from '#page/hub/views';
import { isOnline, onNetworkReturn } from '#page/outside/connectivity';
import type { DownloadEnd } from '#page/outside/desktop';
import { downloadBlob } from '#page/outside/download';
import { type Answer, ask } from '#page/ui/overlays/modals';
import { message } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';

const PROBE_INTERVAL_MS = 30_000;

/** Called when a source has become a guide, and when the user gives it up. */
export type OnSettled = (end: 'stored' | 'discarded') => void;

export interface Source {
  readonly userId: string;
  /** The title of its notification until a run begins. */
  readonly title: string;
  /** What "Download Original Video" saves. */
  readonly video: File | undefined;
  /** Reads the video anew: a full disk can make an older one unreadable. */
  readonly reopenVideo?: () => Promise<File | undefined>;
  /** It exists nowhere else, so the user is asked before it can be lost. */
  readonly isOnlyCopy: boolean;
  /** The network is probed before a run with AI. */
  readonly needsProbe: boolean;
  readonly onSettled?: OnSettled;
  /** Runs one job, which must start before the first `await`, and whose failure must leave an action. */
  run(attempt: Attempt): Promise<Outcome<unknown> | undefined>;
}

export interface Attempt {
  /** The user has chosen to go on without the AI service. */
  readonly withoutAi: boolean;
  /** The network's return has started it, whatever the user is doing. */
  readonly startsByItself: boolean;
  /** The same run again, without the probe: for the notification of its failure. */
  readonly retry: () => Promise<void>;
  /** The choices of the error view. */
  readonly recovery: Recovery;
}

interface Start {
  readonly withoutAi: boolean;
  readonly startsByItself?: boolean;
  readonly skipProbe?: boolean;
  /** Shown in the notification until the run begins. */
  readonly note?: string;
}

/** Resolves when the first run has ended, or when the source is left waiting in a notification. */
export function generateFrom(source: Source): Promise<void> {
  return new Attempts(source).start({ withoutAi: false });
}

async function downloadVideo(first: File, { reopenVideo }: Source): Promise<DownloadEnd> {
  // Until there is room on the disk, only the first one may be readable.
  const video = (await reopenVideo?.().catch(() => undefined)) ?? first;
  return downloadBlob(video, video.name || `recording_${new Date().toISOString()}.webm`);
}

class Attempts {
  readonly #source: Source;
  /** False while a start is under way, and for good once a run has completed or was cancelled. */
  #canStart = true;
  #entryId: string | undefined;
  #stopWaitingForNetwork: (() => void) | undefined;
  #stopWatchingEntry: (() => void) | undefined;

  constructor(source: Source) {
    this.#source = source;
  }

  async start({ withoutAi, startsByItself = false, skipProbe, note }: Start): Promise<void> {
    if (!this.#canStart) return;
    this.#canStart = false;
    this.#stopWaitingForNetwork?.();
    this.#stopWatchingEntry?.();
    const { userId, title, needsProbe } = this.#source;
    this.#hold({ status: 'processing', title, message: note });

    await waitForUser(userId);
    if (withoutAi || skipProbe || !needsProbe || (await isOnline()))
      return this.#run(withoutAi, startsByItself);
    await waitForUser(userId);
    const answer = await askWhileOffline();
    if (answer === 'cancelled') return this.#run(true);
    if (answer === 'confirmed') this.#queue();
    else this.#keepForRetry();
    this.#allowStart();
    pulseBell();
  }

  async #run(withoutAi: boolean, startsByItself = false): Promise<void> {
    const source = this.#source;
    await waitForUser(source.userId);
    if (this.#entryId) removeNotification(this.#entryId);
    const { video } = source;
    const outcome = await source.run({
      withoutAi,
      startsByItself,
      retry: () => this.start({ withoutAi, skipProbe: true }),
      recovery: {
        source,
        onRetry: () => void this.start({ withoutAi }),
        onCreateGuideNoVideo: () => void this.start({ withoutAi: true }),
        onDownloadVideo: video && (() => void downloadVideo(video, source)),
      },
    });
    this.#entryId = outcome?.notificationId;
    if (outcome?.status === 'completed') return source.onSettled?.('stored');
    if (outcome?.status === 'cancelled') return source.onSettled?.('discarded');
    this.#allowStart();
    // The user signed out in the very moment before the job would have started.
    if (!outcome) await this.start({ withoutAi, startsByItself, skipProbe: true });
  }

  /** Lets the source start again, until the user gives it up by clearing its notification. */
  #allowStart(): void {
    this.#canStart = true;
    if (!this.#entryId) return;
    this.#stopWatchingEntry = onNotificationRemoved(this.#entryId, () => {
      this.#stopWaitingForNetwork?.();
      if (this.#source.isOnlyCopy) this.#closeErrorView();
      this.#source.onSettled?.('discarded');
    });
  }

  /** Its choices need what is being deleted. */
  #closeErrorView(): void {
    const { view, error } = currentHub();
    if (view !== 'error' || error?.recovery?.source !== this.#source) return;
    changeHub({ error: undefined });
    setView('library');
  }

  #queue(): void {
    const { t } = currentTranslation();
    this.#hold({
      status: 'processing',
      title: t('offline.queuedNotificationTitle'),
      message: t('offline.queuedNotificationMessage'),
      action: retryAction(() => this.start({ withoutAi: false })),
    });
    const note = t('offline.reconnectedMessage');
    this.#stopWaitingForNetwork = whenOnline(
      () => void this.start({ withoutAi: false, startsByItself: true, skipProbe: true, note }),
    );
  }

  #keepForRetry(): void {
    const { t } = currentTranslation();
    this.#hold({
      status: 'error',
      title: t('offline.title'),
      message: t('offline.keptMessage'),
      action: retryAction(() => this.start({ withoutAi: false })),
    });
  }

  /** Puts the source into its notification, or into a new one if that was cleared. */
  #hold(content: NotificationContent): void {
    const { userId, isOnlyCopy } = this.#source;
    const entry = { action: undefined, ...content, holdsOnlyCopy: isOnlyCopy };
    if (this.#entryId && this.#isHeld()) updateNotification(this.#entryId, entry);
    else this.#entryId = addNotification(entry, userId);
  }

  #isHeld(): boolean {
    return currentHub().notifications.some(({ id }) => id === this.#entryId);
  }
}

/**
 * Calls back as soon as a probe succeeds. The event of a returning network alone is not enough: it may be over already,
 * and does not come if only the AI service was away. Returns a function that ends the waiting.
 */
function whenOnline(callback: () => void): () => void {
  let isWaiting = true;
  async function probe(): Promise<void> {
    if ((await isOnline()) && isWaiting) callback();
  }
  const unsubscribe = onNetworkReturn(() => void probe());
  const timer = setInterval(() => void probe(), PROBE_INTERVAL_MS);
  void probe();
  return () => {
    isWaiting = false;
    clearInterval(timer);
    unsubscribe();
  };
}

/** "confirmed" queues the source, and "cancelled" goes on without AI. */
function askWhileOffline(): Promise<Answer> {
  const { t } = currentTranslation();
  return ask({
    type: 'warning',
    title: t('offline.title'),
    message: message(t, 'offline.description'),
    confirmText: t('offline.queueOption'),
    cancelText: t('offline.createNoAiOption'),
    showDismissButton: true,
    comesByItself: true,
  });
}
