/*
 * Runs the dialog and its job together in a real browser, with the desktop side replaced by mocks.
 * Each test opens the dialog with its own guide, and most go on to submit it, wait for the job's
 * final notification and compare the request that reached the MP4 conversion. Slides and
 * backgrounds are really drawn, which is why the wait is long. The hub, page storage and language
 * are shared between tests, so they are reset before each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { Annotation } from '#model/annotation/annotation';
import type { Guide } from '#model/guide/guide';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { testExportInput } from '#page/export/testing/test-guide';
import { changeHub, currentHub } from '#page/hub/store';
import { mediaFolder } from '#page/outside/testing/media-folder';
import '#page/ui/theme.css';
import { setLanguage } from '#page/ui/text/translation';
import { VideoOriginalExportModal } from './VideoOriginalExportModal';

// With `spy`, the module's exports are wrapped but keep their real behaviour.
vi.mock('#page/session/settings', { spy: true });

/**
 * Takes the place of the global `desktopApi`. The shared fake of the media folder supplies the
 * file transfer, and the functions listed here get their answers in beforeEach.
 */
const api = {
  ...mediaFolder,
  videoConcatenateWithTransitions: vi.fn(),
  videoAddIntroAndConvertToMp4: vi.fn(),
  saveMusicPreference: vi.fn(),
};
/**
 * One byte each, because the job rejects an empty recording.
 */
const videoFiles = ['a', 'b', 'c'].map((text) => new File([text], `${text}.webm`));
/**
 * The shape in which the fake media folder reports a sent file, with the name doubling as its id.
 */
const shared = (name: string) => ({ fileId: name, name });
const recordingList = () => page.getByRole('combobox', { name: 'Select Video' });

// The reset has to come before the answers are set, or it would wipe them. Storage is cleared
// because the dialog writes its choices there, and notifications are emptied because `submit`
// takes the first finished one it finds.
beforeEach(async () => {
  vi.resetAllMocks();
  vi.stubGlobal('desktopApi', api);
  localStorage.clear();
  changeHub({ notifications: [] });
  setLanguage('en');
  api.saveMusicPreference.mockResolvedValue({ success: true });
  api.videoConcatenateWithTransitions.mockResolvedValue(shared('joined.webm'));
  api.videoAddIntroAndConvertToMp4.mockResolvedValue({ filePath: 'out.mp4', url: '/out.mp4' });
  await page.viewport(1200, 900);
});
afterEach(() => void vi.unstubAllGlobals());

/**
 * The given fields override the sample guide. The returned mock tells whether the dialog asked to
 * be closed.
 */
async function open(guide: Partial<Guide>) {
  const input = await testExportInput({ guide: sampleGuide({ title: 'My guide', ...guide }) });
  const onClose = vi.fn();
  await render(<VideoOriginalExportModal input={input} onClose={onClose} />);
  return onClose;
}

/** Returns the job's final notification, and its request for the MP4. */
async function submit() {
  await page.getByRole('button', { name: 'Generate Video' }).click();
  // Any status other than "processing" ends the wait, so failures are returned as well as
  // successes.
  const entry = await vi.waitUntil(
    () => currentHub().notifications.find(({ status }) => status !== 'processing'),
    40_000,
  );
  // Undefined if the conversion was not reached, which the test of the empty recording relies on.
  return { entry, request: api.videoAddIntroAndConvertToMp4.mock.lastCall?.[0] as unknown };
}

test('all recordings are joined in order, and the warning of the MP4 job is shown', async () => {
  api.videoAddIntroAndConvertToMp4.mockResolvedValue({ warning: ['musicNotFound'] });
  await open({ videoFiles });
  const { entry, request } = await submit();
  // The list is left untouched here: with three recordings the dialog starts on "all".
  expect(api.videoConcatenateWithTransitions.mock.lastCall?.[0]).toEqual({
    videos: ['a.webm', 'b.webm', 'c.webm'].map(shared),
    transitionDuration: 0.5,
  });
  expect(request).toMatchObject({
    videoFile: shared('joined.webm'),
    frameBackground: expect.stringMatching(/^data:image\/png/),
    endingSlides: { length: 1 },
    defaultTrack: 'luxury_chill.mp3',
  });
  expect(entry).toMatchObject({
    title: 'Export completed: My_guide_completo.mp4',
    message: expect.stringMatching(/The video has no music: the track could not be found\.$/),
  });
});

test("recordings are listed by name or by date in the guide's language, and one is exported alone", async () => {
  // The first recording has a name and no date, the second a date and no name, so each takes a
  // different path to its label.
  const videoRecordedAt = ['', '2025-01-02T15:04'];
  const onClose = await open({
    videoFiles,
    videoNames: ['First'],
    videoRecordedAt,
    language: 'de-DE',
  });
  await expect.element(page.getByRole('option', { name: 'First' })).toBeInTheDocument();
  await recordingList().selectOptions('02.01.2025 15:04');
  await page.getByRole('combobox', { name: 'Melody' }).selectOptions('Retro Night');
  // Escape must not close the dialog, since the choices made so far would be lost.
  await userEvent.keyboard('{Escape}');
  expect(onClose).not.toHaveBeenCalled();
  const { entry, request } = await submit();
  expect(request).toMatchObject({
    videoFile: shared('b.webm'),
    defaultTrack: 'retro_night.mp3',
  });
  expect(entry.title).toBe('Export completed: My_guide.mp4');
  expect(localStorage.getItem('veldo_music_track')).toBe('retro_night.mp3');
});

test('a single recording has no list, and an empty one fails the job', async () => {
  await open({ videoFiles: [new File([], 'empty.webm')] });
  await expect.element(recordingList()).not.toBeInTheDocument();
  const { entry, request } = await submit();
  // Both halves matter: the user sees the reason, and no conversion was requested.
  expect([entry.message, request]).toEqual([
    'The video file is not valid or is damaged.',
    undefined,
  ]);
});

test('a guide with a blur warns that the recording shows what is under it', async () => {
  const warning = page.getByText('can be seen in this video');
  await open({ videoFiles });
  // Waits until the dialog is on the page. Without this, the absence of the warning would be found
  // before anything had been rendered.
  await expect.element(recordingList()).toBeVisible();
  expect(warning.query()).toBeNull();
  const blur = { id: 1, type: 'blur', x: 0, y: 0, width: 9, height: 9 } as Annotation;
  await open({ videoFiles, frames: [{ sourceImage: new Blob(), annotations: [blur] }] });
  await expect.element(warning).toBeVisible();
});
