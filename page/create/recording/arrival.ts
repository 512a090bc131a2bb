import { desktop } from '#page/outside/desktop';
import { fromMessage } from '#page/recorder/recording-message';
import { runGuideGeneration } from './guide-from-recording';

/** Subscribes to finished recordings for the lifetime of the page, whoever is signed in. */
export function receiveRecordings(): void {
  desktop.onProcessRecording((message) => void runGuideGeneration(fromMessage(message)));
}
