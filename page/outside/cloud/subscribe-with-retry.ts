export type Unsubscribe = () => void;

const INITIAL_DELAY_MS = 1000;
const MAX_DELAY_MS = 60_000;

/**
 * Subscribes, and resubscribes after errors with exponential backoff that resets when a value
 * arrives. `permission-denied` is not retried.
 */
export function subscribeWithRetry<Value>(
  label: string,
  subscribe: (
    next: (value: Value) => void,
    onError: (error: { readonly code: string }) => void,
  ) => Unsubscribe,
  next: (value: Value) => void,
  onDenied?: () => void,
): Unsubscribe {
  let delayMs = INITIAL_DELAY_MS;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let unsubscribe: Unsubscribe = () => undefined;
  const start = () => {
    unsubscribe = subscribe(
      (value) => {
        delayMs = INITIAL_DELAY_MS;
        next(value);
      },
      (error) => {
        console.error(`Error listening to ${label}:`, error);
        if (error.code === 'permission-denied') return onDenied?.();
        timer = setTimeout(start, delayMs);
        delayMs = Math.min(delayMs * 2, MAX_DELAY_MS);
      },
    );
  };
  start();
  return () => {
    clearTimeout(timer);
    unsubscribe();
  };
}
