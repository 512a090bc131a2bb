import { clamp } from '#model/clamp';
import { isPlayable, recordingName } from '#page/outside/recordings/video-folder';
import type { FrameCopy } from './frame-pixels';

/** How often encoded data is handed over. */
const sliceMs = 250;
/** On a still screen, frames can be minutes apart. */
const checkEveryMs = 500;
/** How often a still screen is encoded again: more rarely, its text would stay blurred. */
const repeatEveryMs = 100;
/** On an overloaded machine, the first frame alone can take ten seconds. */
const drainTimeoutMs = 30_000;
/**
 * An encoder that has started and then delivers nothing for a while has nothing left. Its first frame takes longer
 * than any other, and so shows how long that while is.
 */
const quietMs = { min: 500, max: 3000 };
/** Between the frames that an encoder gets before it has started. */
const minStartGapMs = 100;

/** Takes the encoded video, piece by piece. */
export interface VideoStore {
  appendVideo(chunk: Blob): void;
  /** Returns the whole video. */
  completeVideo(): Promise<File>;
}

function inMemory(): VideoStore {
  const chunks: Blob[] = [];
  return {
    appendVideo: (chunk) => void chunks.push(chunk),
    completeVideo: async () => new File(chunks, recordingName(), { type: 'video/webm' }),
  };
}

/**
 * Encodes frames and sound into a WebM file.
 *
 * `MediaRecorder.stop` discards the frames that are still being encoded, and on a busy machine these can be all of a
 * short video. `finish` waits for them.
 */
export class VideoRecorder {
  /** The file, once the recorder has stopped for whatever reason; undefined if it contains nothing. */
  readonly result: Promise<File | undefined>;
  readonly #track = new MediaStreamTrackGenerator({ kind: 'video' });
  readonly #writer = this.#track.writable.getWriter();
  readonly #recorder: MediaRecorder;
  readonly #checks: ReturnType<typeof setInterval>;
  #isFinishing = false;
  #firstFrameAt: number | undefined;
  #lastFrameAt = 0;
  /** When the first frame was encoded. */
  #startedAt: number | undefined;
  #lastChunkAt = 0;
  /** The latest frame, until the encoder has started: it may not get this one, and a pause can cost it all others. */
  #heldFrame: VideoFrame | undefined;
  #heldAt = 0;

  constructor(
    sound: readonly MediaStreamTrack[],
    onError: (event: Event) => void,
    private readonly store = inMemory(),
  ) {
    const stream = new MediaStream([this.#track, ...sound]);
    this.#recorder = new MediaRecorder(stream, { mimeType: 'video/webm; codecs=vp9' });
    // Chromium sends it with the first encoded frame, or when data is requested.
    this.#recorder.addEventListener('start', () => {
      if (!this.#isFinishing) this.#startedAt = performance.now();
    });
    this.#recorder.addEventListener('dataavailable', ({ data }) => {
      if (!data.size) return;
      this.store.appendVideo(data);
      this.#lastChunkAt = performance.now();
      this.#startedAt ??= this.#lastChunkAt;
    });
    // A "stop" follows every error, and delivers what there is.
    this.#recorder.addEventListener('error', onError);
    this.result = new Promise((resolve) =>
      this.#recorder.addEventListener('stop', () => resolve(this.#close()), { once: true }),
    );
    this.#recorder.start(sliceMs);
    this.#checks = setInterval(() => void this.#check(), checkEveryMs);
  }

  pause(): void {
    if (this.#recorder.state === 'recording') this.#recorder.pause();
  }

  resume(): void {
    if (this.#recorder.state === 'paused') this.#recorder.resume();
  }

  /**
   * Ignores the frame while the video is paused.
   * @param isRepeated whether it shows the same as the one before. Most of these are left out, since encoding them
   *   would be most of a recording's load.
   */
  async add({ data, init }: FrameCopy, isRepeated = false): Promise<void> {
    if (this.#recorder.state !== 'recording' || this.#isFinishing) return;
    if (isRepeated && performance.now() - this.#lastFrameAt < repeatEveryMs) return;
    const frame = new VideoFrame(data, init);
    this.#heldFrame?.close();
    this.#heldFrame = this.#startedAt === undefined ? frame.clone() : undefined;
    this.#heldAt = performance.now();
    if (this.#isDue()) await this.#write(frame);
    else frame.close();
  }

  /** Takes no more frames, and stops once those it has are encoded. */
  async finish(): Promise<void> {
    if (this.#isFinishing) return;
    this.#isFinishing = true;
    try {
      await this.#drain();
    } finally {
      if (this.#isActive()) this.#recorder.stop();
    }
  }

  async #drain(): Promise<void> {
    const deadline = performance.now() + drainTimeoutMs;
    if (this.#heldFrame) {
      this.resume();
      await this.#repeat(this.#heldFrame);
    }
    while (this.#isActive() && !this.#isDrained() && performance.now() < deadline) {
      // A frame that reaches the encoder before the resumption does is lost.
      if (this.#heldFrame && this.#startedAt === undefined && this.#isDue())
        await this.#repeat(this.#heldFrame);
      this.#recorder.requestData();
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
  }

  /** Gets out what is encoded, which Chromium otherwise hands over with the next frame, and starts the encoder. */
  async #check(): Promise<void> {
    if (!this.#isActive() || this.#isFinishing) return;
    // Before the first frame is encoded, a request would pass for the start.
    if (this.#startedAt !== undefined) this.#recorder.requestData();
    else if (this.#heldFrame && this.#recorder.state === 'recording' && this.#isDue())
      await this.#repeat(this.#heldFrame);
  }

  #isActive(): boolean {
    return this.#recorder.state !== 'inactive';
  }

  /**
   * An encoder that has not started keeps about ten frames and drops the others. Growing gaps spread these ten over
   * the first seconds.
   */
  #isDue(): boolean {
    if (this.#startedAt !== undefined || this.#firstFrameAt === undefined) return true;
    const gapMs = Math.max(minStartGapMs, (this.#lastFrameAt - this.#firstFrameAt) / 2);
    return performance.now() - this.#lastFrameAt >= gapMs;
  }

  #repeat(frame: VideoFrame): Promise<void> {
    const timestamp = frame.timestamp + Math.round((performance.now() - this.#heldAt) * 1000);
    return this.#write(new VideoFrame(frame, { timestamp }));
  }

  async #write(frame: VideoFrame): Promise<void> {
    this.#lastFrameAt = performance.now();
    this.#firstFrameAt ??= this.#lastFrameAt;
    await this.#writer.write(frame);
  }

  #isDrained(): boolean {
    if (this.#firstFrameAt === undefined) return true;
    if (this.#startedAt === undefined) return false;
    const startMs = this.#startedAt - this.#firstFrameAt;
    const idleMs = performance.now() - Math.max(this.#lastFrameAt, this.#lastChunkAt);
    return idleMs > clamp(startMs, quietMs.min, quietMs.max);
  }

  async #close(): Promise<File | undefined> {
    clearInterval(this.#checks);
    this.#track.stop();
    this.#heldFrame?.close();
    this.#heldFrame = undefined;
    const file = await this.store.completeVideo();
    return (await isPlayable(file).catch(() => true)) ? file : undefined;
  }
}
