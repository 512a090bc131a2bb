import { setTimeout as sleep } from 'node:timers/promises';

/** Asks until there is an answer. For what neither X11 nor Chromium announces. */
export async function poll<T>(
  what: string,
  ask: () => T | undefined | Promise<T | undefined>,
  { every = 4, limit = 30_000 } = {},
): Promise<T> {
  const end = Date.now() + limit;
  for (;;) {
    const answer = await ask();
    if (answer !== undefined) return answer;
    if (Date.now() > end) throw new Error(`Waited ${limit / 1000} s in vain for ${what}`);
    await sleep(every);
  }
}
