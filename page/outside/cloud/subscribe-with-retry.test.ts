import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { subscribeWithRetry } from './subscribe-with-retry';

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('a failed subscription retries with backoff until a value arrives', () => {
  const starts: number[] = [];
  let arrive = (_value: string): void => undefined;
  let fail = (_error: { code: string }): void => undefined;
  const heard = vi.fn();
  const stop = subscribeWithRetry<string>(
    'things',
    (next, failed) => {
      starts.push(Date.now());
      [arrive, fail] = [next, failed];
      return () => undefined;
    },
    heard,
  );
  const pauseAfterFailure = () => {
    const begun = Date.now();
    fail({ code: 'unavailable' });
    vi.advanceTimersToNextTimer();
    return (starts.at(-1) ?? 0) - begun;
  };
  expect([1, 2, 3, 4, 5, 6, 7, 8].map(pauseAfterFailure)).toEqual([
    1000, 2000, 4000, 8000, 16_000, 32_000, 60_000, 60_000,
  ]);
  arrive('news');
  expect(heard).toHaveBeenCalledWith('news');
  expect(pauseAfterFailure()).toBe(1000);

  fail({ code: 'unavailable' });
  stop();
  expect(vi.getTimerCount()).toBe(0);
});

test('permission-denied is not retried', () => {
  const refused = vi.fn();
  const subscribe = vi.fn((_next: unknown, failed: (error: { code: string }) => void) => {
    failed({ code: 'permission-denied' });
    return () => undefined;
  });
  subscribeWithRetry('things', subscribe, () => undefined, refused);
  expect(refused).toHaveBeenCalledOnce();
  expect(vi.getTimerCount()).toBe(0);
  expect(subscribe).toHaveBeenCalledOnce();
});
