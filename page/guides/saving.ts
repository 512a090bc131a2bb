/**
 * Writes the open guide. A change is applied to memory once, when it is asked for, and the guide is then written as
 * it is. Writes run one after another. When one fails, the changes that waited for it are taken back; what the user
 * did in the meantime stays.
 */
import { hasSameContent } from '#model/guide/content';
import type { Guide } from '#model/guide/guide';
import { addHistoryEntry } from '#model/guide/history';
import { listItemOf } from '#model/guide/library/list-item';
import { rebaseGuide } from '#model/guide/rebase';
import type { PendingChange } from '#page/hub/guide-state';
import { dismissError, setError } from '#page/hub/messages';
import { changeHub, currentHub } from '#page/hub/store';
import { youtubeHosts } from '#page/outside/configuration';
import { currentSession } from '#page/session/session';
import { currentTranslation } from '#page/ui/text/translation';
import { pendingTexts, settledBoxes, withTexts } from './edit-box-texts';
import { applyHeaderBoxes, isHeaderBoxOpen } from './header-boxes';
import { guideQueue } from './queue';
import { addOrUpdateGuide } from './store';

export interface SaveOptions {
  /** A change that the user has confirmed by itself adds nothing to the history. */
  readonly skipHistory?: boolean;
}

export type GuideChange = (guide: Guide) => Guide;

/**
 * Changes the open guide and saves it at once, with everything else that was changed since the last save. Returns
 * the guide as written. Returns undefined if the save failed: the error is then on screen, and the change is undone.
 */
export function updateAndSaveGuide(
  change: GuideChange,
  { skipHistory }: SaveOptions = {},
): Promise<Guide | undefined> {
  return showingErrors(saveChange(change, skipHistory ? 'edit' : 'version'));
}

/**
 * Saves the open guide with the texts of its edit boxes, if anything has changed. Returns the guide as it is then,
 * or undefined if none is open or the save failed.
 */
export function saveCurrentGuideAndHandleHistory(): Promise<Guide | undefined> {
  return showingErrors(saveIfChanged());
}

/** Like `saveCurrentGuideAndHandleHistory`, but rejects if the guide cannot be written. */
export async function saveIfChanged(): Promise<Guide | undefined> {
  applyHeaderBoxes();
  const texts = pendingTexts(currentHub());
  const saved = await saveChange((guide) => (texts ? withTexts(guide, texts) : guide), 'savePoint');
  if (texts && saved && isOpen(saved)) changeHub(settledBoxes(currentHub(), texts));
  return saved;
}

/** Whether the open guide or its fields hold anything that is not on disk. */
export function isUnsaved(): boolean {
  const hub = currentHub();
  const { currentGuide, initialGuideOnOpen, lastWrittenGuide, pendingChanges } = hub;
  if (!currentGuide || !initialGuideOnOpen || !lastWrittenGuide) return false;
  if (isHeaderBoxOpen() || pendingTexts(hub)) return true;
  if (pendingChanges.some(({ kind }) => kind !== 'savePoint')) return true;
  return !hasSameContent(lastWrittenGuide, currentGuide);
}

/** Whether this stored guide is open for editing. A guide without a snapshot is only being shown. */
export function isOpen({ id }: Pick<Guide, 'id'>): boolean {
  return currentHub().initialGuideOnOpen?.id === id;
}

const writes = guideQueue();

/** How each change ended. One write settles all the changes that it contained. */
const outcomes = new WeakMap<PendingChange, PromiseSettledResult<Guide>>();

/** Returns undefined if no guide is open, or if the user discarded it before it could be written. */
export async function saveChange(
  change: GuideChange,
  kind: PendingChange['kind'],
): Promise<Guide | undefined> {
  const { currentGuide: before, pendingChanges } = currentHub();
  if (!before || !isOpen(before)) return undefined;
  const pending: PendingChange = { kind, before, after: change(before) };
  changeHub({ currentGuide: pending.after, pendingChanges: [...pendingChanges, pending] });
  await writes.one(before.id, async () => {
    if (currentHub().pendingChanges.includes(pending)) await writePendingChanges();
  });
  const outcome = outcomes.get(pending);
  if (outcome?.status === 'rejected') throw outcome.reason;
  return outcome?.value;
}

async function writePendingChanges(): Promise<void> {
  const { pendingChanges: included } = currentHub();
  const isStillOpen = () => currentHub().pendingChanges.some((one) => included.includes(one));
  try {
    const value = await write(included, isStillOpen);
    if (value) settle(included, { status: 'fulfilled', value });
  } catch (reason) {
    // Changes that came later build on the failed ones, so they fail with them.
    const failed = isStillOpen() ? currentHub().pendingChanges : included;
    if (isStillOpen()) undo(failed);
    settle(failed, { status: 'rejected', reason });
  }
}

async function write(
  changes: readonly PendingChange[],
  isStillOpen: () => boolean,
): Promise<Guide | undefined> {
  const { currentGuide: guide, initialGuideOnOpen, lastWrittenGuide, openedBy } = currentHub();
  if (!guide || !initialGuideOnOpen || !lastWrittenGuide || !openedBy) return undefined;
  const kinds = new Set(changes.map(({ kind }) => kind));
  const differsFrom = (other: Guide) => kinds.has('savePoint') && !hasSameContent(other, guide);
  const isNewVersion = kinds.has('version') || differsFrom(initialGuideOnOpen);
  const isModified = isNewVersion || kinds.has('edit') || differsFrom(lastWrittenGuide);
  if (!isModified && !kinds.has('silent')) return guide;

  const now = new Date().toISOString();
  const dated = isModified ? { ...guide, modifiedAt: now } : guide;
  const { guide: written, missing } = await addOrUpdateGuide(
    isNewVersion ? addHistoryEntry(dated, openedBy, now) : dated,
  );
  // A background write does not bring back the change that a failed save has undone.
  if (isModified) clearSaveError();
  showMissingFiles(missing);
  listGuide(written);

  const { currentGuide: latest } = currentHub();
  if (latest && isOpen(latest) && isStillOpen()) {
    changeHub({
      currentGuide: rebaseGuide(guide, written, latest),
      lastWrittenGuide: written,
      ...(isNewVersion && { initialGuideOnOpen: written }),
    });
  }
  return written;
}

function undo(changes: readonly PendingChange[]): void {
  const { currentGuide: latest } = currentHub();
  if (!latest) return;
  changeHub({
    currentGuide: changes.reduceRight(
      (guide, { before, after }) => rebaseGuide(after, before, guide),
      latest,
    ),
  });
}

function settle(changes: readonly PendingChange[], outcome: PromiseSettledResult<Guide>): void {
  for (const change of changes) outcomes.set(change, outcome);
  changeHub({ pendingChanges: currentHub().pendingChanges.filter((one) => !outcomes.has(one)) });
}

async function showingErrors(save: Promise<Guide | undefined>): Promise<Guide | undefined> {
  try {
    return await save;
  } catch (cause) {
    showSaveError(cause);
    return undefined;
  }
}

const saveErrorKey = 'save-guide';

function showSaveError(cause: unknown): void {
  setError(currentTranslation().t('app.error.autoSave'), cause, { key: saveErrorKey });
}

/** Names the picked files that were gone when their guide was written. No later save clears this error. */
export function showMissingFiles(names: readonly string[]): void {
  if (names.length) setError(currentTranslation().t('app.error.autoSave'), names.join(', '));
}

/** The error of a failed save goes when the user's edits are saved, or when the user is asked what to do about it. */
export function clearSaveError(): void {
  dismissError(saveErrorKey);
}

/** Puts a guide that was just written into the list, unless its owner has signed out since. */
export function listGuide(guide: Guide): void {
  const { guides, fullyLoadedGuides, isFullyAuthenticated } = currentHub();
  if (!isFullyAuthenticated || guide.userId !== currentSession().user?.uid) return;
  const item = listItemOf(guide, youtubeHosts());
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
