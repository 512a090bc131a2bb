/*
 * Checks the state that Delivery keeps when neither the whole recording nor the pictures alone can
 * be written.
 */
import { expect, test, vi } from 'vitest';
import type { RecordingResult } from '#model/capture/records';
import type { RecordingWriter } from '#page/outside/recordings/writer';
import { Delivery } from './delivery';

test('a video that was given up for the pictures can no longer be downloaded', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const noRoom = () => Promise.reject(new Error('No room'));
  // This never settles, so the loop that waits for room stays suspended and cannot change the
  // state between the checks.
  const saved = () => new Promise<never>(() => {});
  const writer = { finish: noRoom, finishWithoutVideo: noRoom, saved } as Partial<RecordingWriter>;
  const delivery = new Delivery(writer as RecordingWriter);
  const result = { file: new File(['video'], 'take.webm') } as RecordingResult;
  expect(await delivery.handleRecordingComplete(result)).toBe(false);
  expect(delivery.view.getState().failed?.file).toBe(result.file);
  await delivery.handleCreateGuideWithoutVideo();
  // The file is dropped before the second write is tried, so it stays gone although that write
  // fails.
  expect(delivery.view.getState()).toMatchObject({ failed: { file: undefined }, error: 'No room' });
});
