/*
 * Checks under fake timers how an event's timestamp becomes a time of arrival or earlier.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { EventClock } from './event-clock';

afterEach(() => void vi.useRealTimers());

test.each([
  ['a late event gets the time at which it happened', 5_700, 300],
  ['a clock that wrapped around gives the arrival time', 3, 0],
  ['a clock in nanoseconds gives the arrival time', 700_005_000, 0],
])('%s', (_title, timestamp, delayMs) => {
  vi.useFakeTimers();
  const clock = new EventClock();
  // This event sets the origin. After 1000 ms, 5700 is expected, so a stamp of 5400 would be 600
  // ms late.
  clock.timeOf(5_000);
  vi.advanceTimersByTime(1000);
  expect(clock.timeOf(timestamp)).toBe(performance.now() - delayMs);
});
