/** Both in milliseconds. */
export interface Timing {
  readonly took: number;
  /** The longest time for which the page's main thread was blocked. */
  readonly pause: number;
}

/** Times work in a page, for benchmarks. */
export async function timed(work: () => unknown): Promise<Timing> {
  const start = performance.now();
  let pause = 0;
  let lastTick = start;
  const tick = () => {
    const now = performance.now();
    pause = Math.max(pause, now - lastTick);
    lastTick = now;
  };
  const timer = setInterval(tick);
  try {
    await work();
  } finally {
    clearInterval(timer);
  }
  tick();
  return { took: lastTick - start, pause };
}
