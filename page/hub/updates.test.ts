/*
 * Drives the update watcher through hours of fake time, with a stubbed desktop bridge whose
 * manifest changes between the steps. The steps build on one another through the shared store, so
 * their order matters.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { closeUpdateBanner, useUpdates, watchForUpdates } from './updates';

const hourMs = 3_600_000;

test('hourly checks survive a failure, keep the release notes, and bring a closed banner back', async () => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const running = { version: '8.6.0', downloadUrl: 'https://example.org/get' };
  const getVersionManifest = vi.fn().mockResolvedValue(running);
  vi.stubGlobal('desktopApi', { getVersionManifest, getVersion: async () => running.version });
  onTestFinished(watchForUpdates());
  onTestFinished(() => void vi.useRealTimers());

  const notesUrl = 'https://example.org/notes';
  getVersionManifest.mockResolvedValue({ ...running, notesUrl });
  pretendSignIn('ann');
  await vi.advanceTimersByTimeAsync(0);
  expect(useUpdates.getState()).toEqual({
    isUpdateBannerVisible: false,
    releaseNotesUrl: notesUrl,
  });

  const updateInfo = { ...running, version: '8.10.0' };
  // The first hourly check takes the rejection and the second finds 8.10.0, which beats 8.6.0 only
  // if the parts compare as numbers.
  getVersionManifest.mockResolvedValue(updateInfo).mockRejectedValueOnce(new Error('offline'));
  await vi.advanceTimersByTimeAsync(2 * hourMs);
  closeUpdateBanner();
  // This sign-in makes the watcher read a manifest without `notesUrl`, which must leave the stored
  // address alone.
  pretendSignIn('bob');
  await vi.advanceTimersByTimeAsync(hourMs - 1);
  const closed = { updateInfo, isUpdateBannerVisible: false, releaseNotesUrl: notesUrl };
  expect(useUpdates.getState()).toEqual(closed);
  await vi.advanceTimersByTimeAsync(1);
  expect(useUpdates.getState().isUpdateBannerVisible).toBe(true);
});
