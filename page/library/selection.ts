/** The selected guides, and what can be done with all of them at once. */
import { handleBulkMoveGuides } from '#page/guides/operations/guide';
import {
  handleDeleteGuidesPermanently,
  handleRestoreGuides,
  handleTrashGuides,
} from '#page/guides/operations/trash';
import { currentHub, type Hub, useHub } from '#page/hub/store';
import { useLibrary } from './state';

export function handleToggleSelection(id: string): void {
  useLibrary.setState(({ selectedGuideIds: ids }) => ({
    selectedGuideIds: ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id],
  }));
}

/** The selected guides that still exist. In the trash, those selected under another filter do not count. */
function effectiveSelection(ids: readonly string[], hub: Hub): readonly string[] {
  if (!ids.length) return ids;
  const isTrash = hub.libraryActiveFilter.type === 'trash';
  const candidates = hub.guides.filter((guide) => !isTrash || guide.deletedAt);
  const candidateIds = new Set(candidates.map(({ id }) => id));
  return ids.filter((id) => candidateIds.has(id));
}

export function useSelectionCount(): number {
  const ids = useLibrary((state) => state.selectedGuideIds);
  return useHub((hub) => effectiveSelection(ids, hub).length);
}

/** After a failure or a "Cancel", the selection stays for another try. */
async function applyToSelection(
  operation: (ids: readonly string[]) => Promise<boolean>,
): Promise<void> {
  const { selectedGuideIds: before } = useLibrary.getState();
  if (!(await operation(effectiveSelection(before, currentHub())))) return;
  // Guides that were selected while the operation ran stay selected.
  useLibrary.setState(({ selectedGuideIds }) => ({
    selectedGuideIds: selectedGuideIds.filter((id) => !before.includes(id)),
  }));
}

export function moveSelection(folderId: string | null): Promise<void> {
  return applyToSelection((ids) => handleBulkMoveGuides(ids, folderId));
}

export function trashSelection(): Promise<void> {
  return applyToSelection(handleTrashGuides);
}

export function restoreSelection(): Promise<void> {
  return applyToSelection(handleRestoreGuides);
}

export function deleteSelectionPermanently(): Promise<void> {
  return applyToSelection(handleDeleteGuidesPermanently);
}
