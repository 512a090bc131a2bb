import { createStore } from 'zustand/vanilla';
import type { RecorderConfig, RecordingResult } from '#model/capture/records';
import { messageOf } from '#model/errors';
import { desktop } from '#page/outside/desktop';
import { downloadBlob } from '#page/outside/download';
import { toMessage } from '../recording-message';

interface DeliveryState {
  /** The recording that could not be sent. It is kept until the user has chosen what happens to it. */
  readonly failed:
    { readonly result: RecordingResult; readonly config: RecorderConfig } | undefined;
  readonly isSending: boolean;
  /** Why the user's last choice failed. */
  readonly error: string | undefined;
}

/** Sends the finished recording to the main window, and offers other ways to save it if that fails. */
export class Delivery {
  readonly view = createStore<DeliveryState>(() => ({
    failed: undefined,
    isSending: false,
    error: undefined,
  }));

  /** Returns whether it was sent. The desktop process then closes this window. */
  async handleRecordingComplete(result: RecordingResult, config: RecorderConfig): Promise<boolean> {
    log(`File size: ${((result.file?.size ?? 0) / 1024 / 1024).toFixed(2)} MB`);
    try {
      await send(result, config);
      return true;
    } catch (error) {
      log('CRITICAL ERROR processing recording:', error);
      this.view.setState({ failed: { result, config } });
      return false;
    }
  }

  async handleDownloadVideo(): Promise<void> {
    const file = this.view.getState().failed?.result.file;
    if (!file) return;
    try {
      const { state } = await downloadBlob(file, file.name);
      log(`Download of the video: ${state}`);
    } catch (error) {
      log('Error downloading video:', error);
      this.view.setState({ error: messageOf(error) });
    }
  }

  async handleCreateGuideWithoutVideo(): Promise<void> {
    const { failed, isSending } = this.view.getState();
    if (!failed || isSending) return;
    this.view.setState({ isSending: true, error: undefined });
    try {
      await send(
        { ...failed.result, file: undefined, hasAudio: false },
        { ...failed.config, noAiDescriptions: true, withAudio: false },
      );
      this.view.setState({ failed: undefined });
    } catch (error) {
      log('Error creating fallback guide:', error);
      this.view.setState({ isSending: false, error: messageOf(error) });
    }
  }
}

async function send(result: RecordingResult, config: RecorderConfig): Promise<void> {
  const message = await toMessage(result, config);
  if (config.insertAt) desktop.sendIntermediateRecordingComplete(message);
  else desktop.sendRecordingComplete(message);
}

function log(text: string, cause?: unknown): void {
  const line = `[RecordingControlPanel] ${new Date().toISOString()}: ${text}`;
  if (cause === undefined) console.info(line);
  else console.error(line, cause);
}
