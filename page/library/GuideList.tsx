/*
 * Draws the library's guides by passing them through a chain of memoized steps: filter, sort,
 * search, then paging. Each step depends only on its own inputs, so typing in the search box does
 * not sort again, and switching between rows and cards recomputes none of them. While more guides
 * remain, a sentinel below the list asks for the next page when it comes into view. If nothing is
 * left after the search, one of two notices takes the list's place.
 */
import { useDeferredValue, useEffect, useMemo, useRef } from 'react';
import { isBlankQuery } from '#model/guide/library/search';
import { guideStepCounts } from '#model/guide/steps/embedded';
import { searchGuides } from '#page/guides/search';
import { openAssistant } from '#page/hub/assistant';
import { useHub } from '#page/hub/store';
import { useSession } from '#page/session/session';
import { Empty } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';
import { GuideCard } from './entries/GuideCard';
import { GuideRow } from './entries/GuideRow';
import { matchesFilter, sortGuides } from './filtering';
import { focusSearchBox, setSearchQuery, useSearchQuery } from './search-query';
import { usePaging } from './use-paging';

/** At the page's zoom, an element that is wholly in view can measure slightly less than 1. */
const wholeInView = 0.98;

interface Props {
  readonly label: string;
  readonly isFirstFrame: boolean;
}

/** The guides that pass filter and search, as rows or cards. */
export function GuideList({ label, isFirstFrame }: Props) {
  const { lang } = useTranslation();
  const latestGuides = useHub((hub) => hub.guides);
  // A reload redraws every entry, which would block the page if many are shown.
  const guides = useDeferredValue(latestGuides);
  const folders = useHub((hub) => hub.folders);
  const filter = useHub((hub) => hub.libraryActiveFilter);
  const query = useSearchQuery();
  const sortBy = useSession(({ userSettings }) => userSettings.librarySortBy);
  const direction = useSession(({ userSettings }) => userSettings.librarySortDirection);
  const isCards = useSession(({ userSettings }) => userSettings.libraryViewMode === 'card');
  const isSidebarVisible = useSession(({ userSettings }) => userSettings.isSidebarVisible);

  // The filter runs before the sort, so only the kept guides are sorted. `lang` is a dependency
  // because the order is computed for a language.
  const sorted = useMemo(() => {
    const kept = guides.filter((guide) => matchesFilter(guide, filter));
    return sortGuides(kept, sortBy, direction, lang);
  }, [guides, filter, sortBy, direction, lang]);
  // The search gets the sorted list. A blank query skips it and passes on the same array.
  const found = useMemo(
    () => (isBlankQuery(query) ? sorted : searchGuides(sorted, query)),
    [sorted, query],
  );
  // Counted over all guides, not the filtered ones: a guide can embed one that the filter hides,
  // and its steps count too.
  const stepCounts = useMemo(() => guideStepCounts(guides), [guides]);
  // The object's identity stands for the choice of list. It changes with filter, query or order,
  // but not when a reload brings new guides.
  const listKey = useMemo(
    () => ({ filter, query, sortBy, direction }),
    [filter, query, sortBy, direction],
  );
  // False while the deferred value lags behind the hub, so that paging knows that the list is
  // still the old one.
  const isCurrent = guides === latestGuides;
  const { shown, showMore, hasMore } = usePaging({
    guides: found,
    listKey,
    isCurrent,
    isFirstFrame,
  });

  // An empty result with a blank query means that the filter matches nothing. With a query, the
  // search may be the reason, so the notice offers to clear it.
  if (!found.length) return isBlankQuery(query) ? <NoGuides /> : <NoResults query={query} />;
  const Entry = isCards ? GuideCard : GuideRow;
  const cardGrid = `grid gap-4 ${isSidebarVisible ? 'grid-cols-2' : 'grid-cols-3'}`;
  return (
    <>
      <ul aria-label={label} className={isCards ? cardGrid : 'card divide-y overflow-hidden'}>
        {shown.map((guide) => (
          <Entry
            key={guide.id}
            guide={guide}
            stepCount={stepCounts.get(guide.id) ?? 0}
            folder={folders.find(({ id }) => id === guide.folderId)}
          />
        ))}
      </ul>
      {hasMore && <PagingSentinel onReached={showMore} />}
    </>
  );
}

/** A new `onReached` arms it again, so pages are added until the window is filled. */
function PagingSentinel({ onReached }: { onReached(): void }) {
  const { t } = useTranslation();
  const element = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const observer = new IntersectionObserver(
      (entries) => {
        // An observer also reports once when it starts, even if the element is out of view, hence
        // the check. For a box 64 pixels high, 0.98 means that about 63 of them must show.
        if (entries.some((entry) => entry.intersectionRatio >= wholeInView)) onReached();
      },
      { threshold: wholeInView },
    );
    if (element.current) observer.observe(element.current);
    // A sentinel that stays in view crosses no threshold, so the old observer would be silent. The
    // new one makes its first report and asks for another page.
    return () => observer.disconnect();
  }, [onReached]);
  return (
    <div
      ref={element}
      role="status"
      aria-label={t('app.loader.loadingGuides')}
      className="grid h-16 place-items-center text-muted [overflow-anchor:none]"
    >
      <i className="spinner" />
    </div>
  );
}

function NoGuides() {
  const { t } = useTranslation();
  return (
    <Empty icon="folder_open" title={t('library.emptyFolder')}>
      <p>{t('library.emptyFolderSubtitle')}</p>
    </Empty>
  );
}

function NoResults({ query }: { readonly query: string }) {
  const { t } = useTranslation();
  function clearSearch() {
    setSearchQuery('');
    // The button, which has the focus, is about to go.
    focusSearchBox();
  }
  return (
    <Empty icon="search" title={t('library.noResults')}>
      <p>
        {t('library.noResultsSubtitleSearch1')}
        <button type="button" className="link" onClick={clearSearch}>
          {t('library.noResultsSubtitleSearchClear')}
        </button>
        {t('library.noResultsSubtitleSearch2')}
        <button
          type="button"
          className="link"
          onClick={() => openAssistant(t('aiAssistant.searchPrompt', query.trim()))}
        >
          {t('library.noResultsSubtitleSearchAI')}
        </button>
      </p>
    </Empty>
  );
}
