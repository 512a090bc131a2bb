import { create } from 'zustand';
import type { FinishedRecording, RecordingMessage } from '#model/capture/records';
import { desktop } from '#page/outside/desktop';
import { fromMessage } from './recording-message';

/** Each user's recordings since the app started, by uid, newest first. They survive a sign-out. */
export const useRecordings = create<Readonly<Record<string, readonly FinishedRecording[]>>>(
  () => ({}),
);

/** Subscribes to finished recordings for the lifetime of the page, whichever view is shown. */
export function receiveRecordings(): void {
  desktop.onProcessRecording(keepRecording);
}

function keepRecording(message: RecordingMessage): void {
  useRecordings.setState(({ [message.userId]: earlier = [] }) => ({
    [message.userId]: [fromMessage(message), ...earlier],
  }));
}

/** Recordings are lost when the main window closes. */
export function hasRecordings(): boolean {
  return Object.keys(useRecordings.getState()).length > 0;
}
