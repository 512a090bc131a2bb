/** How much of the list is drawn, and where it is scrolled to. */
import {
  startTransition,
  useCallback,
  useDeferredValue,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import type { GuideListItem } from '#model/guide/library/list-item';
import { onHubChange } from '#page/hub/store';
import { useScrollArea } from '#page/ui/ScrollArea';
import { setScrollToGuideId, useLibrary } from './state';

const GUIDE_PAGE_SIZE = 100;
/** Fills a large window. */
const firstEntries = 30;
const highlightMs = 2000;
/** Lets new rows take their size before the list scrolls. */
const revealDelayMs = 150;

interface Paged {
  readonly guides: readonly GuideListItem[];
  /** A new value returns to the first page; a change of `guides` alone does not. */
  readonly listKey: object;
  /** False while `guides` may lack a guide that was just added. */
  readonly isCurrent: boolean;
  /** The library's first frame, in which the list has not yet faded in, does not wait for its entries. */
  readonly isFirstFrame: boolean;
}

export function usePaging({ guides, listKey, isCurrent, isFirstFrame }: Paged) {
  const [paging, setPaging] = useState({ listKey, count: GUIDE_PAGE_SIZE });
  const count = paging.listKey === listKey ? paging.count : GUIDE_PAGE_SIZE;
  const showMore = useCallback(
    () => startTransition(() => setPaging({ listKey, count: count + GUIDE_PAGE_SIZE })),
    [listKey, count],
  );
  const page = useMemo(() => guides.slice(0, count), [guides, count]);
  const gradual = useGradually(page);
  const shown = isFirstFrame ? none : gradual;

  const targetId = useLibrary((state) => state.scrollToGuideId);
  const position = targetId ? guides.findIndex(({ id }) => id === targetId) : -1;
  if (position >= count) setPaging({ listKey, count: position + 1 });

  useScrollPosition(listKey);
  const isShown = position >= 0 && shown.some(({ id }) => id === targetId);
  const isAwaited = position >= 0 ? !isShown : !isCurrent;
  useReveal(isAwaited ? undefined : targetId, isShown);
  return { shown, showMore, hasMore: shown === page && guides.length > count };
}

const none: readonly GuideListItem[] = [];

/** New entries far down the list are drawn a moment later, so that a key press need not wait for them. */
function useGradually(page: readonly GuideListItem[]): readonly GuideListItem[] {
  // React would apply an initial value anew whenever the hidden library shows, and the list would lose its place.
  const before = useDeferredValue(page);
  return useMemo(() => {
    if (before === page) return page;
    const shownBefore = new Set(before.map(({ id }) => id));
    return page.filter(({ id }, index) => index < firstEntries || shownBefore.has(id));
  }, [before, page]);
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
