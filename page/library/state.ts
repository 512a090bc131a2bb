/** What the parts of the library's screen share. */
import type { SortDirection } from '#model/account/user';
import { handleDuplicateGuide } from '#page/guides/operations/guide';
import { setLibraryActiveFilter } from '#page/hub/new-guide-defaults';
import { allGuidesFilter, type LibraryFilter } from '#page/hub/state';
import { onHubChange } from '#page/hub/store';
import { resetOutsideView } from '#page/hub/views';
import { createUserStore } from '#page/session/user-store';
import { oppositeOf } from './filtering';

interface LibraryState {
  /** In the order of their selection. They stay selected under another filter. */
  readonly selectedGuideIds: readonly string[];
  /** A guide to scroll to and highlight, once. */
  readonly scrollToGuideId: string | undefined;
  /** The guide whose tag box is open. */
  readonly editingTagsFor: string | undefined;
  readonly folderSortDirection: SortDirection;
}

const transientState = {
  selectedGuideIds: [],
  scrollToGuideId: undefined,
  editingTagsFor: undefined,
} satisfies Partial<LibraryState>;

export const useLibrary = createUserStore<LibraryState>({
  ...transientState,
  folderSortDirection: 'asc',
});

resetOutsideView('library', () => useLibrary.setState(transientState));

// The filter of a deleted folder falls back to all guides.
onHubChange(({ folders, libraryActiveFilter: filter }, before) => {
  if (folders === before.folders || filter.type !== 'folder') return;
  if (!folders.some(({ id }) => id === filter.id)) showFilter(allGuidesFilter);
});

/** Sets a copy, so that choosing the active filter again also returns to the top of the list. */
export function showFilter(filter: LibraryFilter): void {
  setLibraryActiveFilter({ ...filter });
}

export function toggleFolderSortDirection(): void {
  useLibrary.setState((state) => ({ folderSortDirection: oppositeOf(state.folderSortDirection) }));
}

export function setEditingTagsFor(editingTagsFor: string | undefined): void {
  useLibrary.setState({ editingTagsFor });
}

export function setScrollToGuideId(scrollToGuideId: string | undefined): void {
  useLibrary.setState({ scrollToGuideId });
}

export async function duplicateAndReveal(id: string): Promise<void> {
  setScrollToGuideId(await handleDuplicateGuide(id));
}
