/** A longer delay means that the hook's clock has jumped, as it does after sleep or when it wraps around. */
const maxDelayMs = 2000;

/**
 * Converts the timestamps of input events to wall-clock time. On a busy machine an event is delivered after the
 * screen has reacted to it, so its arrival time would select a frame that shows the reaction.
 *
 * The hook's clock has an unknown origin, which is estimated from the event that arrived fastest. Where it counts
 * in units finer than milliseconds (macOS), every event is the fastest so far and gets its arrival time.
 */
export class EventClock {
  #origin = Infinity;

  /** Returns when an event that has just arrived happened, in milliseconds since the epoch. */
  timeOf(timestamp: number): number {
    const origin = performance.now() - timestamp;
    const delayMs = origin - this.#origin;
    if (delayMs >= 0 && delayMs <= maxDelayMs) return Date.now() - delayMs;
    this.#origin = origin;
    return Date.now();
  }
}
