/** Moving guides into the trash and out of it, and deleting them for good. A failure is shown, and returns false. */
import type { Guide } from '#model/guide/guide';
import { noGuide } from '#page/hub/guide-state';
import { changeHub, currentHub } from '#page/hub/store';
import { setView } from '#page/hub/views';
import { ask } from '#page/ui/overlays/modals';
import { message } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import { confirmDiscardingDictation } from '../edit-boxes';
import { fetchFreshLibraryData } from '../library';
import { closeGuide } from '../open-guide';
import { isOpen, saveCurrentGuideAndHandleHistory } from '../saving';
import { deleteGuide } from '../store';
import { attempt } from './attempt';
import { changeGuides } from './bulk';

const pulseMs = 1600;
let pulseTimer: ReturnType<typeof setTimeout> | undefined;

/** Makes the library's trash entry pulse. */
export function pulseTrash(): void {
  clearTimeout(pulseTimer);
  changeHub({ triggerTrashAnimation: true });
  pulseTimer = setTimeout(() => changeHub({ triggerTrashAnimation: false }), pulseMs);
}

export function handleTrashGuides(ids: readonly string[]): Promise<boolean> {
  const now = new Date().toISOString();
  return attempt(currentTranslation().t('app.error.deleteGuide'), async () => {
    await changeGuides(ids, (guide) => ({ ...guide, deletedAt: guide.deletedAt ?? now }));
    pulseTrash();
  });
}

export function handleRestoreGuides(ids: readonly string[]): Promise<boolean> {
  return attempt(currentTranslation().t('app.error.restoreGuide'), () =>
    changeGuides(ids, ({ deletedAt: _deletedAt, ...guide }) => guide),
  );
}

/** Moves a guide to the trash. One that is there already is deleted for good, after a question. */
function handleDeleteGuide(id: string): Promise<boolean> {
  return inTrash([id]).length ? handleDeleteGuidesPermanently([id]) : handleTrashGuides([id]);
}

/** Deletes the open guide, and returns to the library if that succeeded. */
export async function handleDeleteGuideFromEditor({ id }: Pick<Guide, 'id'>): Promise<void> {
  // Its edits must be there when it is restored.
  if (!inTrash([id]).length) {
    if (!(await confirmDiscardingDictation())) return;
    if (!(await saveCurrentGuideAndHandleHistory())) return;
  }
  if ((await handleDeleteGuide(id)) && isOpen({ id })) {
    await closeGuide('library', { unsavedEdits: 'save' });
  }
}

/** Asks, and then deletes those of the guides that are in the trash. */
export async function handleDeleteGuidesPermanently(ids: readonly string[]): Promise<boolean> {
  const { t } = currentTranslation();
  const trashed = inTrash(ids);
  return (
    (await confirmDeletion(trashed, 'deletePermanently', 'deletePermentlyConfirm')) &&
    attempt(t('app.error.deleteGuide'), () => deleteForGood(trashed))
  );
}

/** Asks, and then deletes every guide in the trash. */
export async function handleEmptyTrash(): Promise<boolean> {
  const { t } = currentTranslation();
  const trashed = inTrash(currentHub().guides.map(({ id }) => id));
  return (
    (await confirmDeletion(trashed, 'emptyTrash', 'emptyTrashConfirm')) &&
    attempt(t('app.error.emptyTrash'), () => deleteForGood(trashed))
  );
}

function inTrash(ids: readonly string[]): string[] {
  const trashed = currentHub().guides.filter((guide) => guide.deletedAt);
  const trashedIds = new Set(trashed.map(({ id }) => id));
  return ids.filter((id) => trashedIds.has(id));
}

async function confirmDeletion(
  ids: readonly string[],
  title: 'deletePermanently' | 'emptyTrash',
  question: 'deletePermentlyConfirm' | 'emptyTrashConfirm',
): Promise<boolean> {
  if (!ids.length) return false;
  const { t } = currentTranslation();
  const text = ids.length === 1 ? (`${question}_one` as const) : question;
  const answer = await ask({
    type: 'warning',
    title: t(`library.${title}`),
    message: message(t, `library.${text}`, { count: ids.length }),
    confirmText: t(`library.${title}`),
    isDestructive: true,
  });
  return answer === 'confirmed';
}

async function deleteForGood(ids: readonly string[]): Promise<void> {
  try {
    // A restore may have finished while the question was open.
    for (const id of inTrash(ids)) await (isOpen({ id }) ? deleteOpenGuide(id) : deleteGuide(id));
  } finally {
    await fetchFreshLibraryData();
  }
}

async function deleteOpenGuide(id: string): Promise<void> {
  const { initialGuideOnOpen } = currentHub();
  const isShown = () => currentHub().currentGuide?.id === id;
  // Without its snapshot, no save can bring the guide back.
  changeHub({ initialGuideOnOpen: undefined });
  try {
    await deleteGuide(id);
  } catch (cause) {
    if (isShown()) changeHub({ initialGuideOnOpen });
    throw cause;
  }
  if (!isShown()) return;
  changeHub(noGuide);
  if (currentHub().view === 'viewer') setView('library');
}
