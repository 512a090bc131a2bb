/** Chromium's; the type library lacks it. */
declare class MediaStreamTrackProcessor {
  constructor(options: { track: MediaStreamTrack; maxBufferSize?: number });
  readonly readable: ReadableStream<VideoFrame>;
}

/** A still screen may send no new frame. Milliseconds. */
const patience = 100;

/**
 * Keeps the newest frame of a running stream. A click needs the frame of its own moment: one earlier
 * shows the recording window, one later what the click did.
 */
export class FrameGrabber {
  readonly #reader: ReadableStreamDefaultReader<VideoFrame>;
  #newest: { readonly frame: VideoFrame; readonly arrived: number } | undefined;
  readonly #arrivals = new EventTarget();

  constructor(track: MediaStreamTrack) {
    this.#reader = new MediaStreamTrackProcessor({ track, maxBufferSize: 1 }).readable.getReader();
    void this.#read();
  }

  /** The first frame that arrived after a moment, or the newest one when none comes. The caller closes it. */
  async grab(since: number): Promise<VideoFrame> {
    if (!this.#newest || this.#newest.arrived < since) await this.#next();
    if (!this.#newest) throw new Error('The stream has no picture.');
    return this.#newest.frame.clone();
  }

  close(): void {
    void this.#reader.cancel();
    this.#newest?.frame.close();
    this.#newest = undefined;
  }

  async #read(): Promise<void> {
    for (;;) {
      const { value: frame, done } = await this.#reader.read();
      if (done) return;
      this.#newest?.frame.close();
      this.#newest = { frame, arrived: Date.now() };
      this.#arrivals.dispatchEvent(new Event('frame'));
    }
  }

  #next(): Promise<void> {
    return new Promise((resolve) => {
      const timer = setTimeout(resolve, patience);
      const arrived = () => {
        clearTimeout(timer);
        resolve();
      };
      this.#arrivals.addEventListener('frame', arrived, { once: true });
    });
  }
}
