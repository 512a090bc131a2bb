import { createRoot } from 'react-dom/client';
import { desktop } from '#page/outside/desktop';
import { Button } from '#page/ui/controls/Button';
import { StartupError } from '#page/ui/StartupError';
import { PanelController } from './panel/controller';
import { RecordingControlPanel } from './panel/RecordingControlPanel';

/** Starts recording at once, and renders the panel while the stream opens. */
export async function show(element: HTMLElement): Promise<void> {
  const root = createRoot(element);
  try {
    const panel = new PanelController(await desktop.getRecorderConfig());
    void panel.start();
    root.render(<RecordingControlPanel panel={panel} />);
  } catch (error) {
    console.error('Failed to initialize services:', error);
    root.render(
      <StartupError error={error}>
        <Button small onClick={() => desktop.cancelRecording()}>
          Close
        </Button>
      </StartupError>,
    );
    return;
  }
  // Language, theme and colours load afterwards, so that the recording never depends on the cloud.
  try {
    (await import('#page/session/start')).startSession();
  } catch (error) {
    console.error('[Recorder] The user settings could not be loaded', error);
  }
}
