/*
 * Checks on a fake clock how a broken subscription is retried, when the pause starts over, and
 * that a refusal or a stop leaves no timer behind.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { keepFollowing } from './keep-following';

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('a broken subscription begins again, later each time, until something arrives', () => {
  const starts: number[] = [];
  let arrive = (_value: string): void => undefined;
  let fail = (_error: { code: string }): void => undefined;
  const heard = vi.fn();
  const stop = keepFollowing<string>(
    'things',
    (next, failed) => {
      starts.push(Date.now());
      // Each start hands over new callbacks, so a failure reaches the latest subscription.
      [arrive, fail] = [next, failed];
      return () => undefined;
    },
    heard,
  );
  // The fake clock moves only to the next timer, so the difference is exactly the pause.
  const pauseAfterFailure = () => {
    const begun = Date.now();
    fail({ code: 'unavailable' });
    vi.advanceTimersToNextTimer();
    return (starts.at(-1) ?? 0) - begun;
  };
  // Doubling 32,000 would give 64,000, which is capped at 60,000.
  expect([1, 2, 3, 4, 5, 6, 7, 8].map(pauseAfterFailure)).toEqual([
    1000, 2000, 4000, 8000, 16_000, 32_000, 60_000, 60_000,
  ]);
  arrive('news');
  expect(heard).toHaveBeenCalledWith('news');
  expect(pauseAfterFailure()).toBe(1000);

  // Stopping during a pause must cancel the pending restart.
  fail({ code: 'unavailable' });
  stop();
  expect(vi.getTimerCount()).toBe(0);
});

test('a refusal is final', () => {
  const refused = vi.fn();
  const subscribe = vi.fn((_next: unknown, failed: (error: { code: string }) => void) => {
    // Fails before the subscription has even returned its stop function.
    failed({ code: 'permission-denied' });
    return () => undefined;
  });
  keepFollowing('things', subscribe, () => undefined, refused);
  expect(refused).toHaveBeenCalledOnce();
  expect(vi.getTimerCount()).toBe(0);
  expect(subscribe).toHaveBeenCalledOnce();
});
