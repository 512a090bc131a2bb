/**
 * Operations on whole guides, open or not. They are written at once, and touch neither `modifiedAt` nor the history.
 * None rejects: a failure is shown, and the result is false or undefined.
 */
import type { Guide } from '#model/guide/guide';
import { duplicateGuide } from '#model/guide/library/duplicate';
import { normalizeTags } from '#model/guide/library/tags';
import { timeId } from '#model/guide/time-id';
import { waitForHiding } from '#page/hub/jobs/hiding';
import { currentHub } from '#page/hub/store';
import { ask } from '#page/ui/overlays/modals';
import { message } from '#page/ui/text/message';
import { currentTranslation } from '#page/ui/text/translation';
import { addGuide, changeGuide, currentAuthor, handleViewGuide } from '../open-guide';
import type { GuideChange } from '../saving';
import { getGuideById } from '../store';
import { attempt } from './attempt';
import { changeGuides } from './bulk';

/** Copies the stored guide. Returns the id of the copy. */
export function handleDuplicateGuide(id: string): Promise<string | undefined> {
  return storeCopy(id, () => getGuideById(id));
}

/** Copies the guide as it is given, with its unsaved changes, and opens the copy. */
export async function handleDuplicateAndOpenGuide(guide: Guide): Promise<void> {
  const id = await storeCopy(guide.id, async () => {
    const { currentGuide } = currentHub();
    return currentGuide?.id === guide.id ? currentGuide : guide;
  });
  if (id) await handleViewGuide({ id });
}

async function storeCopy(
  sourceId: string,
  readSource: () => Promise<Guide | null>,
): Promise<string | undefined> {
  if (!(await waitForHiding([sourceId]))) return undefined;
  const { t } = currentTranslation();
  let copy: Guide | undefined;
  await attempt(t('app.error.duplicateGuide'), async () => {
    const author = currentAuthor();
    const source = await readSource();
    if (!source) return;
    const title = t('library.actions.duplicatePrefix', source.title);
    const now = new Date().toISOString();
    copy = await addGuide(duplicateGuide(source, { id: timeId('guide_'), title, author, now }));
  });
  return copy?.id;
}

export function handleRenameGuide(id: string, title: string): Promise<boolean> {
  return attempt(currentTranslation().t('app.error.renameGuide'), async () => {
    const renamed = await changeGuide(id, (guide) => ({ ...guide, title }));
    // The title of the error says all there is to say about a guide that is gone.
    if (!renamed) throw new Error('');
  });
}

export function handleMoveGuideToFolder(id: string, folderId: string | null): Promise<boolean> {
  return handleBulkMoveGuides([id], folderId);
}

export function handleBulkMoveGuides(
  ids: readonly string[],
  folderId: string | null,
): Promise<boolean> {
  return attempt(currentTranslation().t('app.error.moveGuide'), () =>
    changeGuides(ids, (guide) => ({ ...guide, folderId })),
  );
}

export function handleToggleFavorite(id: string): Promise<boolean> {
  return saveField(id, (guide) => ({ ...guide, isFavorite: !guide.isFavorite }));
}

/** Replaces the tags. Each takes the spelling that is already in use. */
export function handleUpdateTags(id: string, tags: readonly string[]): Promise<boolean> {
  return changeTags(id, () => tags);
}

/** Removes the tag if the guide has it, and otherwise appends it. */
export function handleToggleTag(id: string, tag: string): Promise<boolean> {
  return changeTags(id, (tags) => (tags.includes(tag) ? without(tags, tag) : [...tags, tag]));
}

/** Asks, and then removes a tag, in exactly this spelling, from every guide. */
export async function handleDeleteTagWithConfirm(tag: string): Promise<boolean> {
  const { t } = currentTranslation();
  const answer = await ask({
    type: 'warning',
    title: t('modals.confirmDelete.tagTitle'),
    message: message(t, 'library.confirmDeleteTag', tag),
    confirmText: t('modals.confirmDelete.confirmText'),
    isDestructive: true,
  });
  if (answer !== 'confirmed') return false;
  const ids = currentHub()
    .guides.filter(({ tags }) => tags.includes(tag))
    .map(({ id }) => id);
  return attempt(t('app.error.unknown'), () =>
    changeGuides(ids, (guide) => ({ ...guide, tags: without(guide.tags, tag) })),
  );
}

function changeTags(
  id: string,
  change: (tags: readonly string[]) => readonly string[],
): Promise<boolean> {
  return saveField(id, (guide) => ({
    ...guide,
    tags: normalizeTags(change(guide.tags), currentHub().guides),
  }));
}

function without(tags: readonly string[], tag: string): string[] {
  return tags.filter((other) => other !== tag);
}

/** Writes a change that has no error text of its own. */
export function saveField(id: string, change: GuideChange): Promise<boolean> {
  return attempt(currentTranslation().t('app.error.autoSave'), () => changeGuide(id, change));
}
