import type { Cleared } from '#model/capture/records';
import { firstClear, type Copy } from './clear-frame';

/** Chromium's; the type library lacks it. */
declare class MediaStreamTrackProcessor {
  constructor(options: { track: MediaStreamTrack; maxBufferSize?: number });
  readonly readable: ReadableStream<VideoFrame>;
}

/** On a busy machine a page hears of a click late, when the frame of that moment has long arrived. */
const memory = 6;

/** A still screen may send no new frame. Milliseconds. */
const patience = 500;

/**
 * Remembers the latest frames of a running stream. A click needs the one of its own moment: an earlier one
 * shows the recording window, a later one what the click did.
 */
export class FrameGrabber {
  readonly #reader: ReadableStreamDefaultReader<VideoFrame>;
  readonly #arrivals = new EventTarget();
  /** The newest last. */
  #copies: readonly Copy[] = [];
  /** The system's time at which the stream's own clock began, as far as the fastest frame tells. */
  #began = Infinity;

  constructor(track: MediaStreamTrack) {
    this.#reader = new MediaStreamTrackProcessor({ track, maxBufferSize: 1 }).readable.getReader();
    void this.#read();
  }

  /** The first frame that shows the cleared screen. The caller closes it. */
  async grab(cleared: Cleared): Promise<VideoFrame> {
    const limit = AbortSignal.timeout(patience);
    let found: Copy | undefined;
    while (!found && !limit.aborted) {
      found = firstClear(this.#copies, cleared);
      if (!found) await this.#next(limit);
    }
    found ??= this.#copies.find(({ captured }) => captured >= cleared.since) ?? this.#copies.at(-1);
    if (!found) throw new Error('The stream has no picture.');
    return new VideoFrame(found.data, found.form);
  }

  close(): void {
    void this.#reader.cancel();
    this.#copies = [];
  }

  async #read(): Promise<void> {
    for (;;) {
      const { value: frame, done } = await this.#reader.read();
      if (done) return;
      await this.#remember(frame).catch((error: unknown) =>
        console.error('[FrameGrabber] A frame was lost', error),
      );
      frame.close();
      this.#arrivals.dispatchEvent(new Event('frame'));
    }
  }

  /** Chromium stops a stream while a page holds more than one of its frames, so copies are kept. */
  async #remember(frame: VideoFrame): Promise<void> {
    const { visibleRect, timestamp, colorSpace } = frame;
    if (!visibleRect) return;
    // Frames that lie in the graphics card have no format of their own, and are converted.
    const as = frame.format ? undefined : ({ format: 'RGBA' } as const);
    const format = frame.format ?? 'RGBA';
    this.#began = Math.min(this.#began, Date.now() - timestamp / 1000);
    const size = frame.allocationSize(as);
    const oldest = this.#copies.length < memory ? undefined : this.#copies[0];
    const data = oldest?.data.length === size ? oldest.data : new Uint8Array(size);
    this.#copies = this.#copies.slice(oldest ? 1 : 0);
    const layout = await frame.copyTo(data, as);
    const { width: codedWidth, height: codedHeight } = visibleRect;
    const form = { format, codedWidth, codedHeight, timestamp, colorSpace, layout };
    this.#copies = [...this.#copies, { data, form, captured: this.#began + timestamp / 1000 }];
  }

  /** Waits for a new frame, or for the limit. */
  #next(limit: AbortSignal): Promise<void> {
    return new Promise((resolve) => {
      this.#arrivals.addEventListener('frame', () => resolve(), { once: true });
      limit.addEventListener('abort', () => resolve(), { once: true });
    });
  }
}
