import { fetchFreshLibraryData } from '../library';
import { changeGuide } from '../open-guide';
import type { GuideChange } from '../saving';

/** Changes guides one after another, and stops at the first failure. Missing guides are skipped. */
export async function changeGuides(ids: readonly string[], change: GuideChange): Promise<void> {
  // Redrawing the list for each of many guides would take longer than writing them.
  const skipListing = ids.length > 1;
  try {
    for (const id of ids) await changeGuide(id, change, { skipListing });
  } finally {
    if (skipListing) await fetchFreshLibraryData();
  }
}
