/** Opening a guide, changing it, and letting go of it. */
import { messageOf } from '#model/errors';
import { readWithEmbedded } from '#model/guide/embedded';
import type { Guide } from '#model/guide/guide';
import { type Author, authorOf } from '#model/guide/history';
import { type Answer, ask } from '#page/hub/dialogs';
import { setError } from '#page/hub/messages';
import { changeHub, currentHub, type Hub } from '#page/hub/store';
import { setView } from '#page/hub/views';
import { currentSession } from '#page/session/session';
import { plain } from '#page/ui/message';
import { currentTranslation } from '#page/ui/translation';
import { askAboutEditBoxes, closeEditBoxes } from './edit-boxes';
import { inTime } from './in-time';
import { isOpen, isUnsaved, listGuide, saveIfChanged, withdrawComplaint } from './saving';
import { noGuide } from './state';
import { changeGuide as changeStoredGuide, getGuideById } from './store';

/** How long a save may take until the user is asked whether to go on waiting. */
const patience = 20_000;

/**
 * Saves the open guide before something takes its place. Nothing else lets go of it. "ask" asks what to do with
 * unsaved texts of edit boxes, "fold" takes them in. Answers false when the user stays with the guide: whoever
 * wanted its place then keeps what it has. Otherwise the caller puts `noGuide` or another guide there at once.
 */
export async function releaseGuide(edits: 'ask' | 'fold'): Promise<boolean> {
  // One that could not be saved may be there unseen, while somebody else is signed in.
  if (edits === 'ask' && currentHub().view === 'viewer') {
    const answer = await askAboutEditBoxes();
    if (answer === 'dismissed') return false;
    if (answer === 'cancelled') closeEditBoxes();
  }
  const { currentGuide: guide } = currentHub();
  try {
    // Again, when the user went on typing while the guide was being written.
    do await inTime(saveIfChanged(), patience, 'Timeout saving guide');
    while (isUnsaved());
    return true;
  } catch (cause) {
    // It has been given up since, and another may be open.
    if (guide && !isOpen(guide)) return releaseGuide(edits);
    withdrawComplaint();
    const answer = await askAboutFailure(cause);
    return answer === 'confirmed' ? releaseGuide('fold') : answer === 'cancelled';
  }
}

function askAboutFailure(cause: unknown): Promise<Answer> {
  const { t } = currentTranslation();
  return ask({
    type: 'error',
    title: t('app.error.autoSave'),
    message: plain(messageOf(cause)),
    confirmText: t('common.retry'),
    cancelText: t('modals.unsavedChanges.discard'),
    showDismissButton: true,
  });
}

/** The guide that is being read in order to be opened. */
let opening: { readonly id: string; readonly guides: Promise<unknown> } | undefined;

/** Opens a guide in the editor, with all that it embeds. */
export async function handleViewGuide({ id }: Pick<Guide, 'id'>): Promise<void> {
  if (!(await releaseGuide('ask'))) return;
  changeHub(noGuide);
  setView('loading');
  const { user } = currentSession();
  const guides = readWithEmbedded(id, getGuideById);
  const mine = { id, guides };
  opening = mine;
  // Signed out, or on the way to another guide: then nobody waits for this one any more.
  const isWanted = () =>
    opening === mine && currentHub().view === 'loading' && currentSession().user?.uid === user?.uid;
  try {
    const loaded = await guides;
    const guide = loaded.get(id);
    if (!guide) throw new Error(`Guide with id ${id} not found after loading.`);
    if (isWanted()) showGuide(guide, loaded);
  } catch (cause) {
    const { t } = currentTranslation();
    if (isWanted()) setError(t('app.error.loadLibrary'), cause, 'error');
  } finally {
    if (opening === mine) opening = undefined;
  }
}

/**
 * Puts a guide that is on disk into the editor, if the user still waits for one. Who has signed out and in again may
 * be waiting for the list, with a guide that is not saved yet.
 */
export function showGuide(guide: Guide, loaded: Hub['fullyLoadedGuides'] = new Map()): void {
  if (currentHub().view !== 'loading' || currentHub().currentGuide) return;
  changeHub({
    ...noGuide,
    currentGuide: guide,
    initialGuideOnOpen: guide,
    lastWrittenGuide: guide,
    openedBy: currentAuthor(),
    fullyLoadedGuides: loaded,
  });
  setView('viewer');
}

/** Who the changes of the signed-in user are by. */
export function currentAuthor(): Author {
  const { user, userDocument } = currentSession();
  return authorOf(user?.email, userDocument?.name);
}

/** Changes the open guide in memory. It is kept when it is saved next. */
export function changeOpenGuide(change: (guide: Guide) => Guide): void {
  const { currentGuide } = currentHub();
  if (currentGuide) changeHub({ currentGuide: change(currentGuide) });
}

/**
 * Changes a guide as it is now: the open one in memory, any other on disk. One that has gone stays gone. Work that
 * has taken long hands in what to change, and finds steps by their ids. `atOnce` writes the open guide too, though
 * without its unsaved changes: for what is no part of its content, such as a star.
 */
export async function changeGuide(
  id: string,
  change: (guide: Guide) => Guide,
  { atOnce = false } = {},
): Promise<void> {
  if (opening?.id === id) await opening.guides.catch(() => undefined);
  const isInMemory = isOpen({ id });
  if (isInMemory) changeOpenGuide(change);
  if (isInMemory && !atOnce) return;
  const saved = await changeStoredGuide(id, change);
  if (saved) listGuide(saved.guide);
}
