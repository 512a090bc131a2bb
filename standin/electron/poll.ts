import { setTimeout as sleep } from 'node:timers/promises';

/** Polls until the callback returns a value. For changes that neither X11 nor Chromium reports. */
export async function poll<T>(
  what: string,
  check: () => T | undefined | Promise<T | undefined>,
  { every = 4, limit = 30_000 } = {},
): Promise<T> {
  const end = Date.now() + limit;
  for (;;) {
    const result = await check();
    if (result !== undefined) return result;
    if (Date.now() > end) throw new Error(`Waited ${limit / 1000} s in vain for ${what}`);
    await sleep(every);
  }
}
