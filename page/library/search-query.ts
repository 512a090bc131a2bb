/** The header's search box, whose text filters the library. */
import { resetOutsideView } from '#page/hub/views';
import { createUserStore } from '#page/session/user-store';

const useStore = createUserStore({ searchQuery: '' });

export function useSearchQuery(): string {
  return useStore((state) => state.searchQuery);
}

export function setSearchQuery(searchQuery: string): void {
  useStore.setState({ searchQuery });
}

/**
 * The search box must carry this id, since focusSearchBox looks it up in the document.
 */
export const searchBoxId = 'header-search';

/**
 * Does nothing while no element with that id is on the page.
 */
export function focusSearchBox(): void {
  document.getElementById(searchBoxId)?.focus();
}

resetOutsideView('library', () => setSearchQuery(''));
