export type Stop = () => void;

const firstPause = 1000;
const longestPause = 60_000;

/**
 * Subscribes, and again when the subscription breaks, after a pause that grows until something arrives. A
 * refusal is final.
 */
export function keepFollowing<Value>(
  what: string,
  subscribe: (
    next: (value: Value) => void,
    failed: (error: { readonly code: string }) => void,
  ) => Stop,
  next: (value: Value) => void,
  refused?: () => void,
): Stop {
  let pause = firstPause;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let stop: Stop = () => undefined;
  const start = () => {
    stop = subscribe(
      (value) => {
        pause = firstPause;
        next(value);
      },
      (error) => {
        console.error(`Error listening to ${what}:`, error);
        if (error.code === 'permission-denied') return refused?.();
        timer = setTimeout(start, pause);
        pause = Math.min(pause * 2, longestPause);
      },
    );
  };
  start();
  return () => {
    clearTimeout(timer);
    stop();
  };
}
