import {
  recordingOptionsOf,
  type ClickFrame,
  type RecorderConfig,
  type RecordingOptions,
  type RecordingResult,
} from '#model/capture/records';
import { timeId } from '#model/guide/time-id';
import { writeRecord } from './database';
import { markAsRunning, removeRecording } from './recordings';
import { VideoWriter } from './video-writer';

const retryMs = 1000;

/**
 * Writes one recording to disk while it is being made. What cannot be written stays in memory, and is tried again
 * until it can. Nothing is written before there is a picture or a part of the video.
 */
export class RecordingWriter {
  readonly id = timeId('');
  readonly #video = new VideoWriter(this.id);
  #options: RecordingOptions;
  #result: Pick<RecordingResult, 'videoDimensions' | 'withCamera' | 'hasAudio'>;
  #frames: readonly ClickFrame[] = [];
  /** The keys of the pictures on disk. */
  #keys: ReadonlyMap<ClickFrame, number> = new Map();
  #lastKey = 0;
  #videoOnDisk: File | null | undefined;
  #isMarked = false;
  #hasRecord = false;
  #isOutdated = false;
  #isFailing = false;
  #isDiscarded = false;
  #isSaving = false;
  #attempt = newAttempt();
  /** While the video is read, it must not change. */
  #reading: Promise<unknown> | undefined;

  /** @param onFailing called when writing begins to fail, and when it works again */
  constructor(
    config: RecorderConfig,
    private readonly onFailing: (isFailing: boolean) => void = () => {},
  ) {
    this.#options = recordingOptionsOf(config);
    this.#result = {
      videoDimensions: { width: 1920, height: 1080 },
      withCamera: config.withCamera,
      hasAudio: false,
    };
  }

  /** Replaces the list of pictures. Only those that are new objects are written. */
  update(frames: readonly ClickFrame[], hasAudio: boolean): void {
    this.#frames = frames;
    this.#result = { ...this.#result, hasAudio };
    this.#isOutdated = true;
    void this.#save();
  }

  appendVideo(chunk: Blob): void {
    this.#video.append(chunk);
    void this.#save();
  }

  /** Returns the video, once it is on disk or that has failed. */
  async completeVideo(): Promise<File> {
    this.#video.complete();
    await this.saved().catch(() => {});
    return this.#video.read();
  }

  /** Writes the outcome. Resolves and rejects like `saved`. */
  finish({ clickFrames, videoDimensions, hasAudio }: RecordingResult): Promise<void> {
    this.#result = { ...this.#result, videoDimensions };
    this.update(clickFrames, hasAudio);
    return this.saved();
  }

  /** Resolves when all of it is on disk. Rejects if something cannot be written now; it is still tried again. */
  saved(): Promise<void> {
    const { promise } = this.#attempt;
    void this.#save();
    return promise;
  }

  /** Gives the video up for the pictures, which then need no AI service. */
  async finishWithoutVideo(): Promise<void> {
    await this.#video.remove();
    this.#options = { ...this.#options, noAiDescriptions: true, withAudio: false };
    this.#isOutdated = true;
    return this.saved();
  }

  /** Passes the video on, and writes no more of it until that is done. */
  async useVideo<Result>(use: (video: File) => Promise<Result>): Promise<Result> {
    const work = this.#video.read().then(use);
    this.#reading = work.catch(() => {});
    return work;
  }

  /** Removes it from the disk, for good. */
  async discard(): Promise<void> {
    this.#isDiscarded = true;
    while (this.#isSaving) await this.#attempt.promise.catch(() => {});
    await this.#video.remove();
    await removeRecording(this.id);
  }

  async #save(): Promise<void> {
    if (this.#isSaving) return;
    this.#isSaving = true;
    while (!this.#isDiscarded && this.#isPending()) {
      try {
        await this.#reading;
        await this.#writePending();
        this.#setFailing(false);
      } catch (cause) {
        if (!this.#isFailing) console.error('The recording cannot be written to disk', cause);
        this.#setFailing(true);
        this.#endAttempt().reject(cause);
        await new Promise((resolve) => setTimeout(resolve, retryMs));
      }
    }
    this.#isSaving = false;
    this.#endAttempt().resolve();
  }

  #isPending(): boolean {
    return this.#isOutdated || this.#video.isPending || this.#video.inRecord !== this.#videoOnDisk;
  }

  async #writePending(): Promise<void> {
    if (!this.#isMarked) await markAsRunning(this.id);
    this.#isMarked = true;
    // Without its record, a video would not be found.
    if (!this.#hasRecord) await this.#writeRecord();
    // On a full disk there can be room for one but not for the other.
    const writes = await Promise.allSettled([this.#video.write(), this.#writeRecord()]);
    for (const write of writes) if (write.status === 'rejected') throw write.reason;
  }

  async #writeRecord(): Promise<void> {
    const { inRecord: video } = this.#video;
    if (this.#hasRecord && !this.#isOutdated && video === this.#videoOnDisk) return;
    this.#isOutdated = false;
    const frames = this.#frames;
    const added = new Map<number, ClickFrame>();
    const keys = new Map(
      frames.map((frame) => {
        const known = this.#keys.get(frame);
        if (known === undefined) added.set(++this.#lastKey, frame);
        return [frame, known ?? this.#lastKey];
      }),
    );
    const removed = [...this.#keys].filter(([frame]) => !keys.has(frame)).map(([, key]) => key);
    const { id } = this;
    const record = { id, ...this.#options, ...this.#result, pictures: [...keys.values()], video };
    try {
      await writeRecord(record, added, removed);
      this.#hasRecord = true;
      this.#keys = keys;
      this.#videoOnDisk = video;
    } catch (cause) {
      this.#isOutdated = true;
      throw cause;
    }
  }

  #setFailing(isFailing: boolean): void {
    if (isFailing === this.#isFailing) return;
    this.#isFailing = isFailing;
    this.onFailing(isFailing);
  }

  #endAttempt(): PromiseWithResolvers<void> {
    const ended = this.#attempt;
    this.#attempt = newAttempt();
    return ended;
  }
}

function newAttempt(): PromiseWithResolvers<void> {
  const attempt = Promise.withResolvers<void>();
  // Often nobody waits for it.
  attempt.promise.catch(() => {});
  return attempt;
}
