/*
 * Runs whole export jobs against the real hub store, with only the production of the MP4 replaced
 * by a ready result. The tests then read the store's dialogs and notifications to see when a
 * preview opens and what the bell says before and after a save.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { testExportInput } from '#page/export/testing/test-guide';
import { closeDialog } from '#page/hub/dialogs';
import { hideJob } from '#page/hub/jobs/display';
import { changeHub, currentHub, initialHub } from '#page/hub/store';
import { pretendSignIn } from '#page/session/testing/sign-in';
import '#page/ui/theme.css';
import { setLanguage } from '#page/ui/text/translation';
import { runVideoJob, type VideoPreviewState } from './video-job';
import { VideoPreviewModal } from './VideoPreviewModal';

const mp4 = { filePath: 'out.mp4', url: '/out.mp4', type: 'video/mp4' } as const;
const previews = () => currentHub().dialogs.map(({ props }) => props);

beforeEach(() => {
  setLanguage('en');
  pretendSignIn('anna');
  // The store outlives a test, so dialogs and notifications of the previous one have to be reset.
  changeHub({ ...initialHub, isFullyAuthenticated: true });
});

/** Runs an export for YouTube, and `meanwhile` while its card is on screen. */
async function exportVideo(
  fileName: string,
  { meanwhile, warnings }: { meanwhile?(): void; warnings?: readonly string[] } = {},
) {
  // The callback stands for the production step, so meanwhile acts while the job is still running.
  await runVideoJob('video', { input: await testExportInput(), isForYoutube: true }, async () => {
    meanwhile?.();
    return { mp4, fileName, warnings };
  });
  return currentHub().notifications[0]?.action;
}

test('a preview opens by itself only if its card was on screen and no other preview is open', async () => {
  await exportVideo('first.mp4');
  await exportVideo('second.mp4');
  // The second export finds the first preview open and leaves it in place; its own preview stays
  // reachable through the notification.
  expect(previews()).toMatchObject([{ fileName: 'first.mp4', youtubeAutoOpen: true }]);
  closeDialog('videoPreview');

  const entry = await exportVideo('third.mp4', {
    meanwhile: () => hideJob(currentHub().frontJobId ?? ''),
  });
  expect(previews()).toEqual([]);
  // The flag belongs to the export and is cleared by its first preview. Since none opened by
  // itself here, the first click still gets true and the second false.
  for (const youtubeAutoOpen of [true, false]) {
    entry?.run();
    expect(previews()).toMatchObject([{ fileName: 'third.mp4', youtubeAutoOpen }]);
  }
});

test('the preview says under which name a copy was saved, and until then the bell says that none was', async () => {
  const videoSaveFileTo = vi.fn().mockResolvedValue({ success: false });
  vi.stubGlobal('desktopApi', { videoSaveFileTo });
  await exportVideo('Guide.mp4', { warnings: ['The music is missing.'] });
  // A function, because saving updates the notification and each check needs its current state.
  const entry = () => currentHub().notifications[0];
  const preview = currentHub().dialogs[0]?.props as VideoPreviewState;
  await render(<VideoPreviewModal {...preview} onClose={vi.fn()} />);
  const save = page.getByRole('button', { name: 'Save' });
  const notice = page.getByText('Export completed: Chosen.mp4');
  await save.click();
  // That the notice is absent means something only after the save attempt has ended, hence the
  // wait for the button.
  await expect.element(save).toBeEnabled();
  await expect.element(notice).not.toBeInTheDocument();
  expect(entry()).toMatchObject({
    message: 'Not saved yet. Click to open and save it. The music is missing.',
    holdsUnsavedVideo: true,
  });
  // The saved name differs from Guide.mp4, which shows that the notice takes it from savedPath.
  videoSaveFileTo.mockResolvedValue({ success: true, savedPath: '/home/anna/Chosen.mp4' });
  await save.click();
  await expect.element(notice).toBeVisible();
  // Keeping the video removes only the unsaved notice; the warning about the music remains.
  expect(entry()).toMatchObject({ message: 'The music is missing.', holdsUnsavedVideo: false });
});
