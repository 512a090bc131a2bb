import { createRoot } from 'react-dom/client';
import type { RecordingResult } from '#model/capture/records';
import { messageOf } from '#model/errors';
import { desktop } from '#page/outside/desktop';
import { RecordingWindow } from './RecordingWindow';
import { toMessage } from './recording-message';
import { ScreenRecorder } from './screen-recorder';

/** Starts recording at once, and renders the window while the stream opens. */
export async function show(root: HTMLElement): Promise<void> {
  const config = await desktop.getRecorderConfig();
  if (!config) return;

  /** Kept until the window closes, so that a failed delivery can be retried. */
  let finished: RecordingResult | undefined;
  const deliver = async (result: RecordingResult) => {
    finished = result;
    recorder.view.setState({ error: null });
    try {
      const message = await toMessage(result, config);
      if (config.isIntermediate) desktop.sendIntermediateRecordingComplete(message);
      else desktop.sendRecordingComplete(message);
    } catch (error) {
      console.error('[Recorder] The recording could not be delivered', error);
      recorder.view.setState({ error: messageOf(error) });
    }
  };
  const recorder = new ScreenRecorder((result) => void deliver(result));
  void recorder.startRecording(config);
  createRoot(root).render(
    <RecordingWindow
      recorder={recorder}
      source={config.source}
      onFinish={() => (finished ? void deliver(finished) : recorder.stopRecording())}
    />,
  );
  // Language, theme and colours load afterwards, so that the recording never waits for the cloud.
  try {
    (await import('#page/session/start')).startSession();
  } catch (error) {
    console.error('[Recorder] The user settings could not be loaded', error);
  }
}
