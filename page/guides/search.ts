import { GuideSearch, type SearchableGuide } from '#model/guide/library/search';
import { onHubChange } from '#page/hub/store';
import { plainText } from '#page/ui/text/plain-text';

/** Idle periods last up to 50 ms; a key press should not have to wait that long. */
const maxSliceMs = 10;

const search = new GuideSearch(plainText);

/** The guides that contain the query, in their order. A blank query matches nothing. */
export function searchGuides<T extends SearchableGuide>(guides: readonly T[], query: string): T[] {
  return search.find(guides, query);
}

/** Makes the plain texts of the listed guides in idle time, so that a search finds them ready. */
export function maintainSearchTexts(): () => void {
  let request = 0;

  function prepare(guides: readonly SearchableGuide[], from: number): void {
    request = requestIdleCallback(() => {
      const end = performance.now() + maxSliceMs;
      for (const [offset, guide] of guides.slice(from).entries()) {
        if (performance.now() > end) return prepare(guides, from + offset);
        search.textOf(guide);
      }
      search.keepOnly(guides);
    });
  }

  return onHubChange(({ guides }, before) => {
    if (guides === before.guides) return;
    cancelIdleCallback(request);
    prepare(guides, 0);
  });
}
