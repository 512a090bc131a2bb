import { createStore } from 'zustand/vanilla';
import type { RecordingResult } from '#model/capture/records';
import { messageOf } from '#model/errors';
import { desktop } from '#page/outside/desktop';
import { downloadBlob } from '#page/outside/download';
import type { RecordingWriter } from '#page/outside/recordings/writer';

interface DeliveryState {
  /** The recording for which the disk has no room. It is kept in memory until it has, or the user has chosen. */
  readonly failed: RecordingResult | undefined;
  readonly isSending: boolean;
  /** Why the user's last choice failed. */
  readonly error: string | undefined;
}

/** Hands the finished recording over to the main window, and offers other ways to save it while the disk is full. */
export class Delivery {
  readonly view = createStore<DeliveryState>(() => ({
    failed: undefined,
    isSending: false,
    error: undefined,
  }));
  /** What the user has chosen, while it is under way. */
  #choice: Promise<void> | undefined;

  constructor(private readonly writer: RecordingWriter) {}

  /** Returns whether it was handed over. The desktop process then closes this window. */
  async handleRecordingComplete(result: RecordingResult): Promise<boolean> {
    log(`File size: ${((result.file?.size ?? 0) / 1024 / 1024).toFixed(2)} MB`);
    try {
      await this.writer.finish(result);
    } catch (error) {
      log('CRITICAL ERROR processing recording:', error);
      this.view.setState({ failed: result });
      void this.#sendOnceThereIsRoom();
      return false;
    }
    desktop.sendRecordingComplete(this.writer.id);
    return true;
  }

  handleDownloadVideo(): Promise<void> {
    return this.#choose(async () => {
      const { state } = await this.writer.useVideo((file) => downloadBlob(file, file.name));
      log(`Download of the video: ${state}`);
    });
  }

  handleCreateGuideWithoutVideo(): Promise<void> {
    return this.#choose(async () => {
      // The video goes first, to make room, and cannot be downloaded any more.
      this.view.setState(({ failed }) => ({
        failed: failed && { ...failed, file: undefined },
        isSending: true,
      }));
      await this.writer.finishWithoutVideo();
      this.#send();
    });
  }

  /** Deletes the recording, finished or not. */
  async discard(): Promise<void> {
    this.view.setState({ failed: undefined });
    await this.writer.discard();
  }

  async #choose(act: () => Promise<void>): Promise<void> {
    if (this.#choice) return;
    this.view.setState({ error: undefined });
    this.#choice = act().catch((error) => {
      log('The recording could not be saved:', error);
      this.view.setState({ error: messageOf(error) });
    });
    await this.#choice;
    this.#choice = undefined;
    this.view.setState({ isSending: false });
  }

  async #sendOnceThereIsRoom(): Promise<void> {
    while (this.view.getState().failed) {
      await this.#choice;
      const isSaved = await this.writer.saved().then(
        () => true,
        () => false,
      );
      if (isSaved && !this.#choice) this.#send();
    }
  }

  #send(): void {
    if (!this.view.getState().failed) return;
    this.view.setState({ failed: undefined });
    desktop.sendRecordingComplete(this.writer.id);
  }
}

function log(text: string, cause?: unknown): void {
  const line = `[RecordingControlPanel] ${new Date().toISOString()}: ${text}`;
  if (cause === undefined) console.info(line);
  else console.error(line, cause);
}
