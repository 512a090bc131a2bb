/*
 * Tests how a recording is inserted into an existing guide, from the AI requests to the stored
 * result and the messages after a failure. Guides live in a memory store, and the AI, the drawing
 * and the cloud logs are mocked. Each test starts with the open guide "g" of steps A to D and
 * usually inserts behind B. Most assertions read the guide back from the store, so they cover what
 * was saved and not just what is displayed.
 */
import { beforeEach, expect, test, vi } from 'vitest';

// vi.hoisted runs this ahead of the imports, so modules that read the language while loading
// already find "en".
vi.hoisted(() => vi.stubGlobal('navigator', { language: 'en' }));
vi.mock('#page/drawing/focus');
vi.mock('#page/drawing/pictures');
// The same module provides disk and onDisk, through which the tests make saving fail and read what
// was stored.
vi.mock('#page/guides/store', () => import('#page/guides/testing/memory-store'));
vi.mock('#page/outside/ai');
vi.mock('#page/outside/cloud/logs/logs');
vi.mock('#page/outside/connectivity');
// An empty module suffices as long as no test reaches one of its exports.
vi.mock('#page/ui/text/sanitize', () => ({}));

import type { Guide } from '#model/guide/guide';
import { deleteStep } from '#model/guide/steps/steps';
import { sampleFrame, sampleGuide } from '#model/guide/testing/sample-guide';
import { applyFocusToFrame } from '#page/drawing/focus';
import { addGuide, changeGuide, changeOpenGuide, handleViewGuide } from '#page/guides/open-guide';
import { deleteGuide } from '#page/guides/store';
import { disk, onDisk } from '#page/guides/testing/memory-store';
import { changeHub, currentHub } from '#page/hub/store';
import { generateGuideChunk, generateGuideTitle } from '#page/outside/ai';
import { answerModal } from '#page/ui/testing/modals';
import { answerWith, holdNextChunk, resetGeneration } from '../testing/generation-setup';
import { numberedFrames, sampleRecording } from '../testing/sample-recording';
import { runIntermediateRecordingGeneration } from './inserted-recording';

/**
 * Both values name the gap between B and C: the step to follow, and the position to use when that
 * step is gone.
 */
const place = { guideId: 'g', afterStepId: 'B', index: 2 };
const video = (name: string) => new File([name], name);
const titles = (guide: Guide | undefined) => guide?.steps.map(({ title }) => title).join();
/**
 * Frames are numbered from 0, so insert(1) yields the step "Text 0" and insert(6) ends with "Text
 * 5".
 */
const insert = (clicks: number) =>
  runIntermediateRecordingGeneration(
    sampleRecording({ clickFrames: numberedFrames(clicks) }),
    place,
  );

// The guide already has one frame, two videos and only one video name, so the tests can see
// whether indexes are shifted and missing names filled in.
beforeEach(async () => {
  resetGeneration();
  vi.mocked(generateGuideTitle).mockResolvedValue('');
  const frame = sampleFrame(new Blob(['old']));
  await addGuide(
    sampleGuide({
      id: 'g',
      userId: 'anna',
      title: 'Print',
      steps: [...'ABCD'].map((id) => ({ id, title: id, description: '' })),
      frames: [frame],
      renderedFrames: [frame.sourceImage],
      videoFiles: [video('1'), video('2')],
      videoNames: ['One'],
    }),
  );
  await handleViewGuide({ id: 'g' });
});

test('six clicks make two requests, and join the guide with their frames and their video', async () => {
  vi.mocked(generateGuideTitle).mockResolvedValue('Named');
  await insert(6);
  const requests = vi.mocked(generateGuideChunk).mock.calls;
  // The chunk size is 5, so six frames are split into 5 and 1.
  expect(requests.map((call) => [call[0].length, call[4]])).toEqual([
    [5, false],
    [1, false],
  ]);
  const stored = onDisk('g');
  // A and B hold positions 0 and 1 and the six new steps 2 to 7, so this is the last of them. Its
  // frame index is 6 because the guide's own frame keeps index 0.
  expect(stored?.steps[7]).toMatchObject({
    title: 'Text 5',
    frameIndex: 6,
    clickPoint: { x: 0.025, y: 0.5 },
  });
  expect(await stored?.renderedFrames[6]?.text()).toBe('5');
  // The generated title "Named" goes to the new video and leaves the guide's title alone. The
  // second video had no name and receives the guide's title, which keeps names and videos aligned
  // by index.
  expect(stored).toMatchObject({
    title: 'Print',
    history: [],
    videoNames: ['One', 'Print', 'Named'],
    videoRecordedAt: ['', '', expect.stringMatching(/^\d{4}-/)],
    videoAuthors: ['', '', expect.stringMatching(/./)],
  });
  // The view scrolls to the first inserted step, right behind A and B.
  expect(currentHub().scrollToStepId).toBe(stored?.steps[2]?.id);
});

// With A gone, B is found at position 0 and the new step follows it, although index 2 would put it
// behind C. With B gone, index 2 applies to A, C, D and gives A, C, New, D.
test.each([
  ['an earlier step is deleted', 'A', 'B,New,C,D'],
  ['its own step is deleted', 'B', 'A,C,New,D'],
])('the place is found again when %s during the run', async (_what, id, expected) => {
  // The answer is held before the run starts, and the step is deleted only once the request has
  // been made. The deletion thus falls in the middle of the run, after the place was chosen and
  // before the merge.
  const asked = holdNextChunk();
  const run = insert(1);
  const chunk = await asked;
  changeOpenGuide((guide) => deleteStep(guide, id));
  chunk.resolve(answerWith('New'));
  await run;
  expect(titles(onDisk('g'))).toBe(expected);
});

test('it goes into its own guide while another is open', async () => {
  await handleViewGuide(await addGuide(sampleGuide({ id: 'other', userId: 'anna', steps: [] })));
  await insert(1);
  expect(titles(onDisk('g'))).toBe('A,B,Text 0,C,D');
  // The open guide gets neither the steps nor a scroll target, since that step id belongs to "g".
  expect(currentHub()).toMatchObject({ currentGuide: { steps: [] }, scrollToStepId: undefined });
});

test.each([
  ['deleted', () => deleteGuide('g')],
  ['in the trash', () => changeGuide('g', (guide) => ({ ...guide, deletedAt: 'today' }))],
])('it becomes a new guide when its own is %s', async (_what, remove) => {
  // Another guide is opened first, so "g" is not the one on screen while it is removed.
  await handleViewGuide(await addGuide(sampleGuide({ id: 'other', userId: 'anna' })));
  await remove();
  await insert(1);
  // The new guide is the last in the list, and its only video is numbered from 1 again.
  const created = onDisk(currentHub().guides.at(-1)?.id ?? '');
  expect(titles(created)).toBe('Text 0');
  expect(created?.videoNames).toEqual(['Video 1']);
});

test('"Focus on click" is applied to the pictures of the inserted recording, and to no others', async () => {
  const centre = { x: 0.5, y: 0.5 };
  // Replaces the drawing by a fixed result: a marked picture with its click point in the centre.
  // The assertions can then tell focused frames from untouched ones.
  vi.mocked(applyFocusToFrame).mockImplementation(async (previous) => {
    const frame = { ...previous, sourceImage: new Blob(['focused']), isFocused: true };
    const renderedImage = frame.sourceImage;
    return { previous, frame, renderedImage, clickPoint: centre, mapClickPoint: () => centre };
  });
  const recording = sampleRecording({ clickFrames: numberedFrames(1) }, { autoFocus: true });
  await runIntermediateRecordingGeneration(recording, place);
  const stored = onDisk('g');
  // The first entry is the guide's own frame, which must stay without the flag.
  expect(stored?.frames.map(({ isFocused }) => isFocused)).toEqual([undefined, true]);
  expect(stored?.steps[2]).toMatchObject({ frameIndex: 1, clickPoint: centre });
});

test('without clicks, the video is added beside a placeholder step', async () => {
  await insert(0);
  expect(titles(onDisk('g'))).toBe('A,B,Paso intermedio añadido,C,D');
  // Without click steps no name is requested, so the third video is named after its position.
  expect(onDisk('g')?.videoNames?.[2]).toBe('Video 3');
  expect(currentHub().topErrors).toEqual([]);
});

test('without clicks and video, there is an error beside the placeholder step', async () => {
  // The insertion still completes with its placeholder, so the error comes from the check for a
  // recording with neither file nor clicks.
  const empty = sampleRecording({ clickFrames: [], file: undefined });
  await runIntermediateRecordingGeneration(empty, place);
  expect(titles(onDisk('g'))).toBe('A,B,Paso intermedio añadido,C,D');
  expect(currentHub().topErrors[0]?.message).toContain('neither pictures nor a video');
});

test.each([
  ['the AI', () => vi.mocked(generateGuideChunk).mockRejectedValue(new Error('Offline'))],
  ['the save before it', failNextSave],
])(
  'when %s fails, the notification keeps the recording, which can go in without AI',
  async (_what, fail) => {
    fail();
    await insert(1);
    const [entry] = currentHub().notifications;
    // The notification must be marked as holding the only copy, because the recording has not
    // reached any guide yet.
    expect(entry).toMatchObject({ status: 'error', holdsOnlyCopy: true });
    expect(currentHub()).toMatchObject({ view: 'viewer', topErrors: { length: 1 } });

    // The action leads to the error view, whose recovery offers the video for download and a run
    // without AI.
    await entry?.action?.run();
    const recovery = currentHub().error?.recovery;
    expect(recovery?.onDownloadVideo).toBeDefined();
    recovery?.onCreateGuideNoVideo?.();
    // The recovery callback does not return its promise, so the test polls for the outcome. The
    // list must hold exactly one entry, so the failed one may not remain beside it.
    await expect.poll(() => currentHub().notifications).toMatchObject([{ status: 'completed' }]);
    // Four original steps and one inserted make five. The message of the failed attempt is gone,
    // because the new attempt dismisses it.
    expect(currentHub()).toMatchObject({
      view: 'viewer',
      currentGuide: { steps: { length: 5 } },
      topErrors: [],
    });
  },
);

test('the message about a failed insertion stays while another recording goes in or fails', async () => {
  const errors = () => currentHub().topErrors.length;
  // Only the first request is rejected, so the second insertion succeeds. It has an error key of
  // its own and must leave the first message in place.
  const request = vi.mocked(generateGuideChunk).mockRejectedValueOnce(new Error('Offline'));
  await insert(1);
  await insert(1);
  expect(errors()).toBe(1);

  request.mockRejectedValueOnce(new Error('Offline'));
  await insert(1);
  // The third insertion adds a second message. Opening a failure from its notification dismisses
  // the message with that key alone, which brings the count from 2 back to 1.
  await currentHub().notifications[0]?.action?.run();
  expect(errors()).toBe(1);
});

test('a click on a failed insertion asks before it takes the guide from a dictation', async () => {
  vi.mocked(generateGuideChunk).mockRejectedValue(new Error('Offline'));
  await insert(1);
  const discard = vi.fn();
  changeHub({ dictation: { discard } });
  const click = () => currentHub().notifications[0]?.action?.run();
  // The click waits for the answer to the dialog, so both have to run side by side. Awaiting the
  // click first would never finish.
  await Promise.all([click(), answerModal('cancel')]);
  expect(currentHub().view).toBe('viewer');
  await Promise.all([click(), answerModal('confirm')]);
  expect(currentHub().view).toBe('error');
  // Counted over both clicks, so the cancelled one must not have discarded the dictation.
  expect(discard).toHaveBeenCalledOnce();
});

/**
 * The edit leaves the open guide unsaved, so the save before the insertion has something to write.
 * The disk then fails once and works again, which lets the recovery succeed.
 */
function failNextSave(): void {
  changeOpenGuide((guide) => ({ ...guide, title: 'Changed' }));
  disk.work = vi.fn(async () => undefined).mockRejectedValueOnce(new Error('Disk full'));
}
