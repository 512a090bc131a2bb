/** How much of the list is drawn, and where it is scrolled to. */
import { startTransition, useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { GuideListItem } from '#model/guide/library/list-item';
import { onHubChange } from '#page/hub/store';
import { useScrollArea } from '#page/ui/ScrollArea';
import { setScrollToGuideId, useLibrary } from './state';

const GUIDE_PAGE_SIZE = 100;
const highlightMs = 2000;
/** Lets new rows take their size before the list scrolls. */
const revealDelayMs = 150;

/**
 * @param listKey a new value returns to the first page; a change of `guides` alone does not
 * @param isCurrent false while `guides` may lack a guide that was just added
 */
export function usePaging(guides: readonly GuideListItem[], listKey: object, isCurrent: boolean) {
  const [paging, setPaging] = useState({ listKey, count: GUIDE_PAGE_SIZE });
  const count = paging.listKey === listKey ? paging.count : GUIDE_PAGE_SIZE;
  const showMore = useCallback(
    () => startTransition(() => setPaging({ listKey, count: count + GUIDE_PAGE_SIZE })),
    [listKey, count],
  );

  const targetId = useLibrary((state) => state.scrollToGuideId);
  const position = targetId ? guides.findIndex(({ id }) => id === targetId) : -1;
  if (position >= count) setPaging({ listKey, count: position + 1 });

  useScrollPosition(listKey);
  useReveal(isCurrent || position >= 0 ? targetId : undefined, position >= 0);
  return { count, showMore };
}

/** Scrolls to the top for another list, and back to the same place on returning from another view. */
export function useScrollPosition(listKey: unknown): void {
  const area = useScrollArea();
  const shownKey = useRef(listKey);
  const savedOffset = useRef(0);

  useLayoutEffect(() => {
    if (shownKey.current !== listKey) area?.scrollTo({ top: 0, behavior: 'smooth' });
    shownKey.current = listKey;
  }, [area, listKey]);

  // The library stays mounted while it is hidden, and its effects run again when it shows.
  useLayoutEffect(() => {
    if (!area) return undefined;
    area.scrollTo({ top: savedOffset.current, behavior: 'instant' });
    return onHubChange(({ view }, before) => {
      if (before.view === 'library' && view !== 'library') savedOffset.current = area.scrollTop;
    });
  }, [area]);
}

function useReveal(id: string | undefined, isListed: boolean): void {
  useEffect(() => {
    if (!id) return undefined;
    const entry = isListed ? document.getElementById(id)?.closest('li') : undefined;
    if (!entry) return setScrollToGuideId(undefined);
    let timer = setTimeout(() => {
      entry.scrollIntoView({ block: 'center', behavior: 'smooth' });
      entry.classList.add('highlight-animation');
      timer = setTimeout(() => setScrollToGuideId(undefined), highlightMs);
    }, revealDelayMs);
    return () => {
      clearTimeout(timer);
      entry.classList.remove('highlight-animation');
    };
  }, [id, isListed]);
}
