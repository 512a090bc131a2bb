/**
 * Writes the open guide. Saves run one after another, each on what the one before has left, and what the user
 * does in the meantime stays in the guide.
 */
import { hasSameContent } from '#model/guide/content';
import type { Guide } from '#model/guide/guide';
import { addHistoryEntry } from '#model/guide/history';
import { listItemOf } from '#model/guide/list-item';
import { videosOf } from '#model/guide/videos';
import { setError, setTopNotification } from '#page/hub/messages';
import type { TopMessage } from '#page/hub/state';
import { changeHub, currentHub } from '#page/hub/store';
import { currentSession } from '#page/session/session';
import { currentTranslation } from '#page/ui/translation';
import { pendingTexts, settledBoxes, withTexts } from './edit-box-texts';
import { guideQueue } from './queue';
import { addOrUpdateGuide } from './store';
import { finishTag } from './typed-tag';

export interface SaveOptions {
  /** A change that the user has confirmed by itself adds nothing to the history. */
  readonly skipHistory?: boolean;
}

type Change = (guide: Guide) => Guide;

/**
 * Saves the open guide at once with a change in it, and all else that was changed since. Answers the guide as
 * written, or undefined when that failed: then the user knows, and the open guide is as it was.
 */
export function updateAndSaveGuide(
  change: Change,
  options: SaveOptions = {},
): Promise<Guide | undefined> {
  return reported(() => inTurn(() => write(change, options)));
}

/**
 * Saves the open guide with the texts of its edit boxes, when that is anything new. Answers the guide as it is
 * then, or undefined when there is none or the save failed.
 */
export function saveCurrentGuideAndHandleHistory(): Promise<Guide | undefined> {
  return reported(saveIfChanged);
}

/** The same, but fails when the guide cannot be written. */
export function saveIfChanged(): Promise<Guide | undefined> {
  finishTag();
  // As of now, like every save: one that waits in between would put older texts back.
  const texts = pendingTexts(currentHub());
  return inTurn(async () => {
    const { currentGuide, initialGuideOnOpen, lastWrittenGuide } = currentHub();
    if (!currentGuide || !initialGuideOnOpen || !lastWrittenGuide) return undefined;
    const takeIn: Change = (guide) => (texts ? withTexts(guide, texts) : guide);
    const guide = takeIn(currentGuide);
    const skipHistory = hasSameContent(initialGuideOnOpen, guide);
    let saved: Guide | undefined = guide;
    if (skipHistory && hasSameContent(lastWrittenGuide, guide)) changeHub({ currentGuide: guide });
    else saved = await write(takeIn, { skipHistory });
    if (texts && isOpen(guide)) changeHub(settledBoxes(currentHub(), texts));
    return saved;
  });
}

/** Whether the open guide or its fields hold anything that is not on disk. */
export function isUnsaved(): boolean {
  const hub = currentHub();
  const { currentGuide, initialGuideOnOpen, lastWrittenGuide } = hub;
  if (!currentGuide || !initialGuideOnOpen || !lastWrittenGuide) return false;
  if (hub.typedTag || pendingTexts(hub)) return true;
  return !hasSameContent(lastWrittenGuide, currentGuide);
}

export function isOpen({ id }: Pick<Guide, 'id'>): boolean {
  return currentHub().currentGuide?.id === id;
}

const saves = guideQueue();

/** Another guide may be open when it is the work's turn: then it has nothing to do there. */
async function inTurn<T>(work: () => Promise<T>): Promise<T | undefined> {
  const { currentGuide: guide } = currentHub();
  return guide && saves.one(guide.id, async () => (isOpen(guide) ? work() : undefined));
}

/** The message about a failed save. It goes when the guide is saved or the user decides what becomes of it. */
let complaint: TopMessage | undefined;

async function reported(save: () => Promise<Guide | undefined>): Promise<Guide | undefined> {
  try {
    return await save();
  } catch (cause) {
    complain(cause);
    return undefined;
  }
}

function complain(cause: unknown): void {
  setError(currentTranslation().t('app.error.autoSave'), cause);
  complaint = currentHub().topNotification;
}

export function withdrawComplaint(): void {
  if (complaint && currentHub().topNotification === complaint) setTopNotification(undefined);
}

async function write(change: Change, { skipHistory }: SaveOptions): Promise<Guide | undefined> {
  const { currentGuide, initialGuideOnOpen, openedBy } = currentHub();
  if (!currentGuide || !initialGuideOnOpen || !openedBy) return undefined;
  const modifiedAt = new Date().toISOString();
  const changed = { ...change(currentGuide), modifiedAt };
  const record = skipHistory ? changed : addHistoryEntry(changed, openedBy, modifiedAt);
  const { guide: written, missing } = await addOrUpdateGuide(record);
  withdrawComplaint();
  if (missing.length) complain(missing.join(', '));
  listGuide(written);

  const { currentGuide: latest, initialGuideOnOpen: isKept } = currentHub();
  if (latest?.id !== written.id || !isKept) return written;
  const videos = missing.length ? videosOf(written) : { videoFiles: written.videoFiles };
  changeHub({
    currentGuide: {
      ...change(latest),
      modifiedAt,
      history: written.history,
      ...(latest.videoFiles === currentGuide.videoFiles && videos),
    },
    lastWrittenGuide: written,
    ...(!skipHistory && { initialGuideOnOpen: written }),
  });
  return written;
}

/** Shows a guide in the list as it was written just now, unless its owner has gone by now. */
export function listGuide(guide: Guide): void {
  const { guides, fullyLoadedGuides, isFullyAuthenticated } = currentHub();
  if (!isFullyAuthenticated || guide.userId !== currentSession().user?.uid) return;
  const item = listItemOf(guide);
  const isListed = guides.some(({ id }) => id === guide.id);
  changeHub({
    guides: isListed
      ? guides.map((other) => (other.id === guide.id ? item : other))
      : [...guides, item],
    ...(fullyLoadedGuides.has(guide.id) && {
      fullyLoadedGuides: new Map(fullyLoadedGuides).set(guide.id, guide),
    }),
  });
}
