/** A longer delay means that the hook's clock has jumped, as it does after sleep or when it wraps around. */
const maxDelayMs = 2000;

/**
 * Converts the timestamps of input events to those of `performance.now()`. On a busy machine an event is delivered
 * after the screen has reacted to it, so its arrival time would select a frame that shows the reaction.
 *
 * The hook's clock has an unknown origin, which is estimated from the event that arrived fastest. Where it counts
 * in units finer than milliseconds (macOS), every event is the fastest so far and gets its arrival time.
 */
export class EventClock {
  #origin = Infinity;

  /** Returns when an event that has just arrived happened. */
  timeOf(timestamp: number): number {
    const now = performance.now();
    const origin = now - timestamp;
    const delayMs = origin - this.#origin;
    if (delayMs >= 0 && delayMs <= maxDelayMs) return now - delayMs;
    this.#origin = origin;
    return now;
  }
}
