/*
 * Runs the long-request path of `desktop` against a stubbed bridge whose requests never settle, so
 * only the abort itself can end the second one.
 */
import { expect, test, vi } from 'vitest';
import { desktop } from './desktop';

test('aborting a long request rejects it at once and cancels that request only', async () => {
  const processUrl = vi.fn((_url: string, _id: string) => new Promise(() => {}));
  const cancelRequest = vi.fn();
  vi.stubGlobal('desktopApi', { processUrl, cancelRequest });
  const controller = new AbortController();
  void desktop.processUrl('first', undefined);
  const second = desktop.processUrl('second', controller.signal);
  controller.abort();

  await expect(second).rejects.toMatchObject({ name: 'AbortError' });
  // A signal that is already aborted rejects before the bridge is called, so "third" is absent
  // from the calls below.
  await expect(desktop.processUrl('third', controller.signal)).rejects.toThrow(/abort/);
  const id = expect.any(String);
  expect(processUrl.mock.calls).toEqual([
    ['first', id],
    ['second', id],
  ]);
  expect(cancelRequest.mock.calls).toEqual([[processUrl.mock.calls[1]?.[1]]]);
});
