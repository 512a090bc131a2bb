/** Filters and figures for the questions that visitors asked the portal's assistant. */
import type { KbQuery } from '../knowledge/records';
import { type DayRange, endOfDay, localDay, startOfDay } from '../local-days';

export type ResolvedFilter = 'all' | 'resolved' | 'unresolved';

const DEFAULT_RANGE_DAYS = 30;

export function defaultRange(today: Date): DayRange {
  const start = new Date(today);
  start.setDate(today.getDate() - DEFAULT_RANGE_DAYS);
  return { startDate: localDay(start), endDate: localDay(today) };
}

/** A range with a cleared date holds nothing. */
export function inRange(queries: readonly KbQuery[], { startDate, endDate }: DayRange): KbQuery[] {
  if (!startDate || !endDate) return [];
  const start = startOfDay(startDate).getTime();
  const end = endOfDay(endDate).getTime();
  return queries.filter(({ timestamp }) => {
    const time = Date.parse(timestamp);
    return time >= start && time <= end;
  });
}

/** Lower case with composed accents: the form in which questions are searched and their words counted. */
export function foldText(text: string): string {
  return text.normalize('NFC').toLowerCase();
}

export function matchingSearch(queries: readonly KbQuery[], search: string): readonly KbQuery[] {
  const wanted = foldText(search);
  return wanted ? queries.filter(({ query }) => foldText(query).includes(wanted)) : queries;
}

export function withState(queries: readonly KbQuery[], filter: ResolvedFilter): readonly KbQuery[] {
  if (filter === 'all') return queries;
  return queries.filter(({ resolved }) => resolved === (filter === 'resolved'));
}

/** The share of resolved queries as a whole percentage. */
export function successRate(queries: readonly KbQuery[]): number {
  if (queries.length === 0) return 0;
  return Math.round((withState(queries, 'resolved').length * 100) / queries.length);
}
