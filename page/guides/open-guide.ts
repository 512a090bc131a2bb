/** Opening a guide, changing it, and releasing it. */
import { isCancel, messageOf } from '#model/errors';
import type { Guide } from '#model/guide/guide';
import { type Author, authorOf } from '#model/guide/history';
import { readWithEmbedded } from '#model/guide/steps/embedded';
import { withTimeout } from '#model/with-timeout';
import { noGuide } from '#page/hub/guide-state';
import { setError, showErrorView } from '#page/hub/messages';
import { changeHub, currentHub } from '#page/hub/store';
import { setView } from '#page/hub/views';
import { currentSession } from '#page/session/session';
import { logUsage } from '#page/session/usage';
import { type Answer, ask } from '#page/ui/overlays/modals';
import { plain } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import { askAboutEditBoxes, discardEditBoxes } from './edit-boxes';
import {
  clearSaveError,
  type GuideChange,
  isOpen,
  isUnsaved,
  listGuide,
  saveChange,
  saveIfChanged,
  showMissingFiles,
} from './saving';
import { type AddOptions, addOrUpdateGuide, changeStoredGuide, getGuideById } from './store';

/** How long a save may take before the user is asked whether to keep waiting. */
const saveTimeoutMs = 20_000;

export interface ReleaseOptions {
  /** What happens to unsaved text in an edit box. The default is to ask. */
  readonly unsavedEdits?: 'ask' | 'save';
}

/**
 * Saves the open guide before something takes its place; nothing else may close it. Returns false if the user
 * stays with the guide. Otherwise the caller must replace it without another `await`, as `closeGuide` does.
 */
export async function releaseGuide({
  unsavedEdits = 'ask',
}: ReleaseOptions = {}): Promise<boolean> {
  // A guide that could not be saved may be open but hidden, while someone else is signed in.
  if (unsavedEdits === 'ask' && currentHub().view === 'viewer') {
    const answer = await askAboutEditBoxes();
    if (answer === 'dismissed') return false;
    if (answer === 'cancelled') discardEditBoxes();
  }
  const { currentGuide: guide } = currentHub();
  const isReplaced = () => guide !== undefined && !isOpen(guide);
  try {
    // Repeats if the user kept typing during the write.
    do await withTimeout(saveIfChanged(), saveTimeoutMs, 'Timeout saving guide');
    while (isUnsaved());
    return true;
  } catch (cause) {
    if (isReplaced()) return releaseGuide({ unsavedEdits });
    clearSaveError();
    const answer = await askAboutFailure(cause);
    if (answer === 'dismissed') return false;
    // "Discard" holds only for the guide that the question was about.
    return answer === 'confirmed' || isReplaced() ? releaseGuide({ unsavedEdits: 'save' }) : true;
  }
}

function askAboutFailure(cause: unknown): Promise<Answer> {
  const { t } = currentTranslation();
  return ask({
    key: 'save-failed',
    type: 'error',
    title: t('app.error.autoSave'),
    message: plain(messageOf(cause)),
    confirmText: t('common.retry'),
    cancelText: t('modals.unsavedChanges.discard'),
    showDismissButton: true,
  });
}

/** Saves and closes the open guide, and shows another view. Returns false if the user stays with the guide. */
export async function closeGuide(
  view: 'library' | 'loading' | 'generating',
  options?: ReleaseOptions,
): Promise<boolean> {
  if (!(await releaseGuide(options))) return false;
  changeHub(noGuide);
  setView(view);
  return true;
}

/** The guide that is being read in order to be opened. */
let opening: { readonly id: string; readonly guides: Promise<unknown> } | undefined;

/** Opens a stored guide in the editor, with all the guides that it embeds. */
export async function handleViewGuide(
  { id }: Pick<Guide, 'id'>,
  options?: ReleaseOptions,
): Promise<void> {
  if (!(await closeGuide('loading', options))) return;
  try {
    const guide = await loadIntoEditor(id, () => readWithEmbedded(id, getGuideById));
    logUsage('guide_viewed', guide);
  } catch (cause) {
    if (!isCancel(cause)) showErrorView(currentTranslation().t('app.error.loadLibrary'), cause);
  }
}

/**
 * Stores a new guide and opens it in place of the open one. Returns false if the user stays with the open guide,
 * or if the new one could not be stored: the error is then on screen.
 */
export async function openNewGuide(record: Guide, options?: ReleaseOptions): Promise<boolean> {
  if (!(await closeGuide('loading', options))) return false;
  const stored = addGuide(record);
  try {
    await loadIntoEditor(record.id, async () => new Map([[record.id, await stored]]));
  } catch (cause) {
    if (!isCancel(cause)) setView('library');
  }
  try {
    await stored;
    return true;
  } catch (cause) {
    setError(currentTranslation().t('app.error.createGuide'), cause);
    return false;
  }
}

/** Stores and lists a new guide without opening it. Returns it as written. */
export async function addGuide(record: Guide, options?: AddOptions): Promise<Guide> {
  const { guide, missing } = await addOrUpdateGuide(record, options);
  showMissingFiles(missing);
  listGuide(guide);
  return guide;
}

/** Rejects with a cancel if the user has signed out or is on the way to another guide by the time it is loaded. */
async function loadIntoEditor(
  id: string,
  load: () => Promise<ReadonlyMap<string, Guide>>,
): Promise<Guide> {
  const userId = currentSession().user?.uid;
  const request = { id, guides: load() };
  opening = request;
  const [result] = await Promise.allSettled([request.guides]);
  const isLatest = opening === request;
  if (isLatest) opening = undefined;
  // An unsaved guide can survive a sign-out, so do nothing while one is open.
  const { view, currentGuide } = currentHub();
  if (!isLatest || view !== 'loading' || currentGuide || currentSession().user?.uid !== userId) {
    throw new DOMException('The guide is no longer wanted.', 'AbortError');
  }
  if (result.status === 'rejected') throw result.reason;
  const guide = result.value.get(id);
  if (!guide) throw new Error(`Guide with id ${id} not found after loading.`);
  changeHub({
    ...noGuide,
    currentGuide: guide,
    initialGuideOnOpen: guide,
    lastWrittenGuide: guide,
    openedBy: currentAuthor(),
    fullyLoadedGuides: result.value,
  });
  setView('viewer');
  return guide;
}

/** The signed-in user, as a guide's history names them. */
export function currentAuthor(): Author {
  const { user, userDocument } = currentSession();
  return authorOf(user?.email, userDocument?.name);
}

/**
 * Changes the open guide in memory. The next save point writes it only if its content has changed (see
 * `hasSameContent`): use `changeGuide` for other fields, such as the language or the videos.
 */
export function changeOpenGuide(change: GuideChange): void {
  const { currentGuide } = currentHub();
  if (currentGuide) changeHub({ currentGuide: change(currentGuide) });
}

interface ChangeOptions {
  /** The caller reloads the list afterwards. */
  readonly skipListing?: boolean;
}

/**
 * Changes a guide by id, open or not, and resolves with it once it is on disk, or with undefined if it was deleted.
 * Rejects if it cannot be written; the change is then undone. It touches neither `modifiedAt` nor the history.
 * Long-running work passes in what to change and finds steps by id, for the guide may have changed since it began.
 */
export async function changeGuide(
  id: string,
  change: GuideChange,
  options: ChangeOptions = {},
): Promise<Guide | undefined> {
  if (isOpen({ id })) {
    const written = await saveChange(change, 'silent');
    // Otherwise the user has discarded the open guide, and this change with it: the stored one gets it below.
    if (written || isOpen({ id })) return written;
  }
  if (opening?.id === id) {
    await Promise.allSettled([opening.guides]);
    return changeGuide(id, change, options);
  }
  const saved = await changeStoredGuide(id, change);
  if (!saved) return undefined;
  showMissingFiles(saved.missing);
  if (!options.skipListing) listGuide(saved.guide);
  return saved.guide;
}
