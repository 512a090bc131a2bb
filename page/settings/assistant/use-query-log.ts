/*
 * Keeps the filters and the page of a query list, and derives the visible rows in stages: date
 * range, search text, resolved state, then page. Earlier stages are handed out too, because some
 * readers must not depend on the later filters.
 */
import { useMemo, useState } from 'react';
import {
  defaultRange,
  inRange,
  matchingSearch,
  type ResolvedFilter,
  successRate,
  withState,
} from '#model/assistant/query-log';
import { clamp } from '#model/clamp';
import type { KbQuery } from '#model/knowledge/records';
import type { DayRange } from '#model/local-days';

const PAGE_SIZE = 5;

interface Filters {
  readonly range: DayRange;
  readonly search: string;
  readonly resolved: ResolvedFilter;
}

export type QueryLog = ReturnType<typeof useQueryLog>;

/** The filters and page of the query log. The word analysis shares its date range. */
export function useQueryLog(queries: readonly KbQuery[]) {
  // The function form runs for the first render only, so the default range is not worked out again
  // each time.
  const [filters, setFilters] = useState<Filters>(() => ({
    range: defaultRange(new Date()),
    search: '',
    resolved: 'all',
  }));
  const [chosenPage, setPage] = useState(1);
  const { range, search, resolved } = filters;
  const queriesInRange = useMemo(() => inRange(queries, range), [queries, range]);
  const found = useMemo(() => matchingSearch(queriesInRange, search), [queriesInRange, search]);
  const filtered = withState(found, resolved);
  // Eleven entries make 3 pages; an empty list makes 0.
  const pageCount = Math.ceil(filtered.length / PAGE_SIZE);
  // A refresh can leave fewer pages.
  const page = clamp(chosenPage, 1, pageCount);

  // Every filter change returns to page 1, since the old page number says nothing about the new
  // list.
  function changeFilters(change: Partial<Filters>) {
    setFilters({ ...filters, ...change });
    setPage(1);
  }
  // The success rate is taken before the resolved filter, which would otherwise leave only entries
  // of one kind to count. Page 2 shows the entries at index 5 to 9.
  return {
    ...filters,
    changeFilters,
    queriesInRange,
    filtered,
    successRate: successRate(found),
    rows: filtered.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE),
    page,
    pageCount,
    setPage,
  };
}
