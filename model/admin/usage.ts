/** The figures of the usage reports. */
import type { UsageLogEntry } from '../account/logs';
import { type DayRange, endOfDay, localDay, startOfDay } from '../local-days';

export const allSeries = ['created', 'viewed'] as const;
export type Series = (typeof allSeries)[number];

export interface DayUsage extends Readonly<Record<Series, number>> {
  /** The local date, as yyyy-mm-dd. */
  readonly day: string;
}

export interface Leader {
  readonly id: string;
  readonly count: number;
}

export interface UsageSummary {
  readonly totalCreated: number;
  readonly totalViewed: number;
  readonly topUser: Leader | undefined;
  readonly topCompany: Leader | undefined;
}

/** The queries need both bounds, so these stand in for an empty date field. */
const FIRST_DAY = '1970-01-01';
const LAST_DAY = '9000-01-01';

export function instantsOf({ startDate, endDate }: DayRange): [start: Date, end: Date] {
  return [startOfDay(startDate || FIRST_DAY), endOfDay(endDate || LAST_DAY)];
}

/** The counts of each local day that has entries, in ascending order. */
export function dataByDay(entries: readonly UsageLogEntry[]): DayUsage[] {
  const days = new Map<string, Record<Series, number>>();
  for (const entry of entries) {
    const day = localDay(new Date(entry.timestamp));
    const counts = days.get(day) ?? { created: 0, viewed: 0 };
    counts[isCreation(entry) ? 'created' : 'viewed']++;
    days.set(day, counts);
  }
  return Array.from(days, ([day, counts]) => ({ day, ...counts })).toSorted((a, b) =>
    a.day.localeCompare(b.day),
  );
}

export function summaryStats(entries: readonly UsageLogEntry[]): UsageSummary {
  const totalCreated = entries.filter(isCreation).length;
  return {
    totalCreated,
    totalViewed: entries.length - totalCreated,
    topUser: mostFrequent(entries.map((entry) => entry.userId)),
    topCompany: mostFrequent(entries.map((entry) => entry.adminId)),
  };
}

function isCreation({ action }: UsageLogEntry): boolean {
  return action === 'guide_created';
}

/** On a tie, the id that occurs first. */
function mostFrequent(ids: readonly string[]): Leader | undefined {
  const counts = new Map<string, number>();
  for (const id of ids) counts.set(id, (counts.get(id) ?? 0) + 1);
  let leader: Leader | undefined;
  for (const [id, count] of counts) if (count > (leader?.count ?? 0)) leader = { id, count };
  return leader;
}
