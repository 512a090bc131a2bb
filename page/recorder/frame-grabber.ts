import type { GlobalClick, PressMoment } from '#model/capture/records';
import { clamp } from '#model/clamp';
import { chooseFrames, type FrameChoice } from './frame-choice';
import { leastNeeded } from './frame-memory';
import { applyPatches, type FrameCopy, haveSamePixels } from './frame-pixels';
import { findUncovered, type UncoveredStrip } from './label-strip';

/** On a busy machine the page is told of a press late, so recent frames are kept, as many as fit the budget. */
const history = { minFrames: 6, maxFrames: 30, bytes: 96 * 2 ** 20 };

/** Of older frames only the brightness is kept, of few: a label is read from one in which the pointer was elsewhere. */
const memory = { gapMs: 200, maxFrames: 20, bytes: 64 * 2 ** 20 };

/** How long a grab waits for better frames. The desktop process gives up on a capture after 3 s. */
const timeoutsMs = { final: 0, plausible: 500, doubtful: 2000 };

/**
 * Keeps copies of the latest frames of a capture track, and builds the picture of a press from them.
 *
 * It must be the track's only consumer: Chromium stalls a capture while its frames are held, and a video encoder
 * holds them for seconds on a busy machine. The encoder gets the copies instead.
 */
export class FrameGrabber {
  readonly #reader: ReadableStreamDefaultReader<VideoFrame>;
  /** Oldest first. */
  #frames: readonly FrameCopy[] = [];
  /** Without colours, older than `#frames`. */
  #memories: readonly FrameCopy[] = [];
  /** The current choice of each pending grab. Its frames are not evicted. */
  readonly #pending = new Map<symbol, FrameChoice | undefined>();
  /** The latest frame from when the recording window was concealed. */
  #uncovered: FrameCopy | undefined;
  readonly #wakeUps = new Set<() => void>();
  /** The `performance.now()` of timestamp 0, estimated from the frame that arrived fastest. */
  #streamStart = Infinity;
  /** The buffer of a frame that repeated the one before. */
  #spare: Uint8Array<ArrayBuffer> | undefined;
  /** Where pictures are put together. It is kept, since fresh memory is slow to touch. */
  #patched = new Uint8Array();
  #closed = false;

  /**
   * @param onFrame called with each frame, whose pixels may change once it has resolved, and whether it shows the
   *   same as the one before: a capture repeats a still screen
   */
  constructor(
    track: MediaStreamTrack,
    private readonly onFrame: (frame: FrameCopy, isRepeated: boolean) => Promise<void>,
  ) {
    this.#reader = new MediaStreamTrackProcessor<VideoFrame>({
      track,
      maxBufferSize: 1,
    }).readable.getReader();
    void this.#read();
  }

  /** Returns the screen as it was just before a press, without our overlays. The caller closes the frame. */
  async grab(moment: PressMoment, previousPressAt?: number): Promise<VideoFrame> {
    const id = Symbol();
    const startedAt = performance.now();
    try {
      for (;;) {
        const choice = chooseFrames(this.#frames, moment, previousPressAt, this.#uncovered);
        this.#pending.set(id, choice);
        const remainingMs =
          startedAt + timeoutsMs[choice?.confidence ?? 'doubtful'] - performance.now();
        if (remainingMs <= 0 || this.#closed) {
          const picture = this.#render(choice, moment);
          const isConcealed = moment.overlays.some(({ kind }) => kind === 'window');
          if (isConcealed && choice?.confidence !== 'doubtful')
            this.#uncovered = this.#frames.at(-1);
          return picture;
        }
        await this.#nextFrame(remainingMs);
      }
    } finally {
      this.#pending.delete(id);
    }
  }

  /** Returns the surroundings of a click from before the pointer came, if a frame shows them. */
  findUncovered(click: GlobalClick, moment: PressMoment): UncoveredStrip | undefined {
    return findUncovered([...this.#memories, ...this.#frames], click, moment);
  }

  /** Pending grabs finish with the frames that have arrived. */
  close(): void {
    this.#closed = true;
    void this.#reader.cancel();
    this.#wake();
  }

  #render(choice: FrameChoice | undefined, { pressedAt }: PressMoment): VideoFrame {
    if (!choice) throw new Error('The stream has no picture.');
    const { base, patches, confidence } = choice;
    if (confidence !== 'final') {
      const ageMs = Math.round(pressedAt - base.capturedAt);
      console.warn(
        `[FrameGrabber] Timed out waiting for frames. Took a ${confidence} one from ${ageMs} ms before the press.`,
      );
    }
    if (this.#patched.length !== base.data.length) this.#patched = new Uint8Array(base.data.length);
    applyPatches(base, patches, this.#patched);
    return new VideoFrame(this.#patched, base.init);
  }

  async #read(): Promise<void> {
    for (;;) {
      const { value: frame, done } = await this.#reader.read();
      if (done) return;
      try {
        const copy = await this.#copy(frame).finally(() => frame.close());
        const previous = this.#frames.at(-1);
        const isRepeated = previous !== undefined && haveSamePixels(copy, previous);
        if (isRepeated) this.#spare = copy.data;
        const kept = isRepeated ? { ...copy, data: previous.data } : copy;
        this.#frames = [...this.#frames, kept];
        this.#wake();
        if (!this.#closed) await this.onFrame(kept, isRepeated);
      } catch (error) {
        console.error('[FrameGrabber] A frame was lost', error);
      }
    }
  }

  async #copy(frame: VideoFrame): Promise<FrameCopy> {
    const { visibleRect, timestamp, colorSpace } = frame;
    if (!visibleRect) throw new Error('The frame is closed.');
    this.#streamStart = Math.min(this.#streamStart, performance.now() - timestamp / 1000);
    const capturedAt = this.#streamStart + timestamp / 1000;
    // GPU frames report no format and must be converted.
    const options = frame.format ? undefined : ({ format: 'RGBA' } as const);
    const format = frame.format ?? 'RGBA';
    const data = this.#allocate(frame.allocationSize(options));
    const layout = await frame.copyTo(data, options);
    const { width: codedWidth, height: codedHeight } = visibleRect;
    const init = { format, codedWidth, codedHeight, timestamp, colorSpace, layout };
    return { data, init, capturedAt };
  }

  /** Evicts the oldest frames that no grab has chosen, and reuses a buffer: fresh memory is slow to touch. */
  #allocate(size: number): Uint8Array<ArrayBuffer> {
    const { minFrames, maxFrames, bytes } = history;
    const capacity = clamp(Math.floor(bytes / size), minFrames, maxFrames);
    const chosen = [...this.#pending.values()].flatMap((choice) =>
      choice ? [choice.base, ...choice.patches.map(({ source }) => source)] : [],
    );
    const evicted = this.#frames.filter((frame) => !chosen.includes(frame)).slice(0, 1 - capacity);
    this.#frames = this.#frames.filter((frame) => !evicted.includes(frame));
    for (const frame of evicted) this.#remember(frame);
    const spare = this.#spare;
    this.#spare = undefined;
    if (spare?.length === size) return spare;
    const used = new Set([...this.#frames, this.#uncovered].map((frame) => frame?.data));
    const free = evicted.find(({ data }) => data.length === size && !used.has(data));
    return free?.data ?? new Uint8Array(size);
  }

  #remember({ data, init, capturedAt }: FrameCopy): void {
    const latest = this.#memories.at(-1)?.capturedAt ?? -Infinity;
    if (capturedAt - latest < memory.gapMs) return;
    const plane = data.subarray(0, init.layout[1]?.offset);
    const capacity = clamp(Math.floor(memory.bytes / plane.length), 1, memory.maxFrames);
    // A recorded window can change its size, and then its earlier frames are of no use.
    const memories = this.#memories.filter((frame) => frame.data.length === plane.length);
    const dropped = memories.length < capacity ? undefined : leastNeeded(memories, capturedAt);
    // Fresh memory is slow to touch.
    const copy = dropped?.data ?? new Uint8Array(plane.length);
    copy.set(plane);
    const kept = memories.filter((frame) => frame !== dropped);
    this.#memories = [...kept, { data: copy, init, capturedAt }];
  }

  #nextFrame(timeoutMs: number): Promise<void> {
    return new Promise((resolve) => {
      const wakeUp = () => {
        clearTimeout(timer);
        this.#wakeUps.delete(wakeUp);
        resolve();
      };
      const timer = setTimeout(wakeUp, timeoutMs);
      this.#wakeUps.add(wakeUp);
    });
  }

  #wake(): void {
    for (const wakeUp of this.#wakeUps) wakeUp();
  }
}
