/** The text of the header's search box, which filters the library. */
import { resetOutsideView } from '#page/hub/views';
import { createUserStore } from '#page/session/user-store';

const useStore = createUserStore({ searchQuery: '' });

export function useSearchQuery(): string {
  return useStore((state) => state.searchQuery);
}

export function setSearchQuery(searchQuery: string): void {
  useStore.setState({ searchQuery });
}

resetOutsideView('library', () => setSearchQuery(''));
