import { createRoot } from 'react-dom/client';
import type { RecordingResult } from '#model/capture/records';
import { messageOf } from '#model/errors';
import { desktop } from '#page/outside/desktop';
import { RecordingWindow } from './RecordingWindow';
import { toMessage } from './recording-message';
import { ScreenRecorder } from './screen-recorder';

/** Starts to record at once: what the window shows follows while the stream opens. */
export async function show(root: HTMLElement): Promise<void> {
  const config = await desktop.getRecorderConfig();
  if (!config) return;

  /** Kept until the window closes, so that a failed hand-over can be tried again. */
  let finished: RecordingResult | undefined;
  const handOver = async (result: RecordingResult) => {
    finished = result;
    recorder.view.setState({ error: null });
    try {
      const message = await toMessage(result, config);
      if (config.isIntermediate) desktop.sendIntermediateRecordingComplete(message);
      else desktop.sendRecordingComplete(message);
    } catch (error) {
      console.error('[Recorder] The recording could not be handed over', error);
      recorder.view.setState({ error: messageOf(error) });
    }
  };
  const recorder = new ScreenRecorder((result) => void handOver(result));
  void recorder.startRecording(config);
  createRoot(root).render(
    <RecordingWindow
      recorder={recorder}
      source={config.source}
      onFinish={() => (finished ? void handOver(finished) : recorder.stopRecording())}
    />,
  );
  // Language, theme and colours follow a moment later: the recording needs no cloud and waits for nothing.
  try {
    (await import('#page/session/start')).startSession();
  } catch (error) {
    console.error('[Recorder] The settings of the user could not be followed', error);
  }
}
