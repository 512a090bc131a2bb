/*
 * Checks the usage figures from log entries up to the drawn chart. Entries made by one helper are
 * grouped into local days in several time zones, with `Intl` as an independent reference, and are
 * summed into totals and leaders. Plain day records then go through the chart layout, whose scale,
 * labels and tooltip are compared with coordinates worked out by hand.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { UsageLogEntry } from '../account/logs';
import { pastMonth } from '../local-days';
import { layoutChart, placeTooltip } from './chart';
import { allSeries, dataByDay, instantsOf, summaryStats } from './usage';

const HOUR = 3_600_000;

// The stubbed time zone would otherwise stay in force for the later tests, which also build local
// dates.
afterEach(() => vi.unstubAllEnvs());

function entry(time: number, fields: Partial<UsageLogEntry> = {}): UsageLogEntry {
  const event = { userId: 'ann', adminId: 'firm', guideId: '', guideTitle: '' };
  const timestamp = new Date(time).toISOString();
  return { ...event, id: '', action: 'guide_viewed', timestamp, ...fields };
}

// In Santiago the clocks change at midnight; Kathmandu is 45 minutes off the hour.
test.each(['Europe/Madrid', 'America/Santiago', 'Asia/Kathmandu'])(
  '400 days in %s are bounded and grouped as Intl has them',
  (timeZone) => {
    vi.stubEnv('TZ', timeZone);
    // The Swedish locale writes dates as yyyy-mm-dd, the form in which the grouped days are keyed.
    const format = new Intl.DateTimeFormat('sv', { timeZone });
    const times = Array.from({ length: 400 * 24 }, (_, hour) => Date.UTC(2024, 0, 1) + hour * HOUR);
    // Five does not divide 24, so the number of creations differs from day to day and a shifted
    // day boundary shows in the counts.
    const isCreation = (time: number) => (time / HOUR) % 5 === 0;
    const days = times.map((time) => format.format(time));
    const expected = [...new Set(days)].map((day) => {
      // The times ascend, so the hours of a day are adjacent and one slice holds them all.
      const own = times.slice(days.indexOf(day), days.lastIndexOf(day) + 1);
      const created = own.filter(isCreation).length;
      return { day, created, viewed: own.length - created };
    });
    const entries = times.map((time) =>
      entry(time, isCreation(time) ? { action: 'guide_created' } : {}),
    );
    // The entries go in newest first, so the ascending result depends on the function's own
    // sorting.
    expect(dataByDay(entries.toReversed())).toEqual(expected);

    for (const { day } of expected) {
      const [start, end] = instantsOf({ startDate: day, endDate: day });
      // Both bounds belong to the day: one millisecond before the start or after the end is
      // already another date.
      const edges = [+start - 1, +start, +end, +end + 1];
      expect(edges.map((time) => format.format(time) === day)).toEqual([false, true, true, false]);
    }
  },
);

// 31 February does not exist and runs over into March: by three days in 2025, by two in the leap
// year 2024.
test.each([
  [new Date(2025, 2, 31), '2025-03-03'],
  [new Date(2024, 2, 31), '2024-03-02'],
  [new Date(2025, 0, 5, 0, 30), '2024-12-05'],
])('the default range on %s starts on %s', (today, startDate) => {
  expect(pastMonth(today).startDate).toBe(startDate);
});

test('of equally active users, the one with the first entry leads', () => {
  const entries = ['bob', 'ann', 'ann', 'bob'].map((userId) => entry(0, { userId }));
  expect(summaryStats(entries)).toEqual({
    totalCreated: 0,
    totalViewed: 4,
    topUser: { id: 'bob', count: 2 },
    topCompany: { id: 'firm', count: 4 },
  });
});

/**
 * The views far exceed the creations, so a scale that took in the hidden series would be noticed.
 */
const daysOf = (length: number, created = 1) =>
  Array.from({ length }, (_, index) => ({ day: `${index}`, created, viewed: 900 }));

// The maximum is raised by a tenth and rounded up: 2 gives 2.2, then 3, whose half is shown as 2.
// In floating point 100 * 1.1 is slightly above 110, hence 111.
test.each([
  [0, [0, 1, 2]],
  [2, [0, 2, 3]],
  [50, [0, 28, 56]],
  [100, [0, 56, 111]],
])('a highest visible count of %d gives the scale %j', (created, values) => {
  const { ticks } = layoutChart(daysOf(3, created), ['created']);
  expect(ticks.map(({ value }) => value)).toEqual(values);
  expect(ticks.map(({ y }) => y)).toEqual([310, 165, 20]);
});

// A single day sits in the middle, at 40 + 740 / 2 = 410. From 11 days on, the step is a fifth of
// the length rounded down, so 12 days are labelled at every second index and at the last.
test.each([
  [1, [0], [410, 410]],
  [10, [0, 9], [40, 780]],
  [12, [0, 2, 4, 6, 8, 10, 11], [40, 780]],
  // The label of day 25 would lie under the last one.
  [27, [0, 5, 10, 15, 20, 26], [40, 780]],
  [31, [0, 6, 12, 18, 24, 30], [40, 780]],
])('%d days are labelled at %j and span %j', (length, labelled, span) => {
  const { points } = layoutChart(daysOf(length), allSeries);
  expect(points.flatMap(({ hasLabel }, index) => (hasLabel ? [index] : []))).toEqual(labelled);
  expect([points[0]?.x, points.at(-1)?.x]).toEqual(span);
});

// At 495 the centred left edge would be 445, which is cut to 500 - 100 = 400. At 5 both
// coordinates would be negative and become 0.
test.each([
  [200, 200, 150, 130],
  [495, 200, 400, 130],
  [5, 5, 0, 0],
])('with the pointer at %d, %d the tooltip starts at %d, %d', (x, y, left, top) => {
  expect(placeTooltip({ x, y }, { width: 100, height: 60 }, 500)).toEqual({ x: left, y: top });
});
