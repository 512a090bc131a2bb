import type { RecordingMessage } from '#model/capture/records';
import { desktop } from '#page/outside/desktop';
import { fromMessage } from '#page/recorder/recording-message';
import { runIntermediateRecordingGeneration } from '../captures/inserted-recording';
import { runGuideGeneration } from './guide-from-recording';

/** Subscribes to finished recordings for the lifetime of the page, whoever is signed in. */
export function receiveRecordings(): void {
  desktop.onProcessRecording(processRecording);
  desktop.onProcessIntermediateRecording(processRecording);
}

function processRecording(message: RecordingMessage): void {
  const recording = fromMessage(message);
  if (recording.insertAt) void runIntermediateRecordingGeneration(recording, recording.insertAt);
  else void runGuideGeneration(recording);
}
