import { diskFullError } from '#page/outside/disk-full';
import { currentHub, onHubChange } from './store';

/** Work that needs no more pictures still ends by itself in this time. */
const limitMs = 10_000;

/**
 * Ends as the work does. When a full disk closes the databases, Chromium never ends reading a picture that came from
 * one before, so this fails if the work still goes on a while later. It does not stop the work.
 */
export async function failOnClosedMedia<Result>(work: Promise<Result>): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let unsubscribe = () => {};
  const failure = new Promise<never>((_resolve, reject) => {
    const check = () => {
      if (currentHub().hasClosedMedia) timer ??= setTimeout(() => reject(diskFullError()), limitMs);
    };
    unsubscribe = onHubChange(check);
    check();
  });
  try {
    return await Promise.race([work, failure]);
  } finally {
    unsubscribe();
    clearTimeout(timer);
  }
}
