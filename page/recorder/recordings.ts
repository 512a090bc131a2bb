import { create } from 'zustand';
import type { RecordingMessage, RecordingResult } from '#model/capture/records';
import { fromMessage } from './recording-message';

/** What each person has recorded since the program began, by uid, the newest first. It outlives a sign-out. */
export const useRecordings = create<Readonly<Record<string, readonly RecordingResult[]>>>(
  () => ({}),
);

export function keepRecording(message: RecordingMessage): void {
  useRecordings.setState(({ [message.userId]: earlier = [] }) => ({
    [message.userId]: [fromMessage(message), ...earlier],
  }));
}

/** Recordings end with the main window. */
export function hasRecordings(): boolean {
  return Object.keys(useRecordings.getState()).length > 0;
}
