import type { Rect } from '#model/capture/geometry';
import type { Cleared } from '#model/capture/records';

/** Chromium's; the type library lacks it. */
declare class MediaStreamTrackProcessor {
  constructor(options: { track: MediaStreamTrack; maxBufferSize?: number });
  readonly readable: ReadableStream<VideoFrame>;
}

/** A copy of a frame. Chromium stops a stream while a page holds more than one of the frames themselves. */
interface Copy {
  readonly data: Uint8Array<ArrayBuffer>;
  readonly form: VideoFrameBufferInit;
  /** By the system's clock, in milliseconds. */
  readonly captured: number;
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
      await this.#remember(frame);
      frame.close();
      this.#arrivals.dispatchEvent(new Event('frame'));
    }
  }

  async #remember(frame: VideoFrame): Promise<void> {
    const { format, visibleRect, timestamp, colorSpace } = frame;
    if (!format || !visibleRect) return;
    this.#began = Math.min(this.#began, Date.now() - timestamp / 1000);
    const size = frame.allocationSize();
    const oldest = this.#copies.length < memory ? undefined : this.#copies[0];
    const data = oldest?.data.length === size ? oldest.data : new Uint8Array(size);
    this.#copies = this.#copies.slice(oldest ? 1 : 0);
    const layout = await frame.copyTo(data);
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

/**
 * The recording window may leave the screen a little late, and the program below it may need a moment to draw
 * what had been covered: until then the place is flat.
 */
function firstClear(frames: readonly Copy[], { since, place }: Cleared): Copy | undefined {
  const first = frames.findIndex(({ captured }) => captured >= since);
  if (first < 0 || !place) return frames[first];
  const before = frames[first - 1];
  const covered = before && brightness(before, place);
  return frames.slice(first).find((frame, index, all) => {
    const shown = brightness(frame, place);
    if (covered && isSame(shown, covered)) return false;
    const next = all[index + 1];
    return !isFlat(shown) || (next && isSame(shown, brightness(next, place)));
  });
}

/** Samples of a place: a frame's first plane holds its brightness. */
function brightness({ data, form }: Copy, place: Rect): number[] {
  const [plane] = form.layout ?? [];
  if (!plane) return [];
  const samples: number[] = [];
  const width = plane.stride;
  const right = Math.floor((place.x + place.width) * width);
  const bottom = Math.floor((place.y + place.height) * form.codedHeight);
  for (let y = Math.ceil(place.y * form.codedHeight); y < bottom; y += 8)
    for (let x = Math.ceil(place.x * width); x < right; x += 4)
      samples.push(data[plane.offset + y * width + x] ?? 0);
  return samples;
}

/** Frames of a still picture differ by a shade. */
const near = (a: number, b: number | undefined) => Math.abs(a - (b ?? 0)) <= 2;

const isSame = (one: readonly number[], other: readonly number[]) =>
  one.every((value, index) => near(value, other[index]));

const isFlat = (samples: readonly number[]) => samples.every((value) => near(value, samples[0]));
