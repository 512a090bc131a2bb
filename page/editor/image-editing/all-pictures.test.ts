import { beforeEach, expect, test, vi } from 'vitest';

vi.hoisted(() => vi.stubGlobal('navigator', { language: 'en' }));
vi.mock('#page/guides/store', () => import('#page/guides/testing/memory-store'));
vi.mock('#page/session/usage');
vi.mock('#page/outside/ai', () => ({}));
vi.mock('#page/drawing/pool/picture-pool');
vi.mock('#page/drawing/matching/find-image-match');

import type { BlurAnnotation } from '#model/annotation/annotation';
import {
  changePicture,
  cropEntry,
  frameOf,
  loadEntry,
  resizeEntry,
} from '#model/annotation/editor-entry';
import { sampleAnnotation as make } from '#model/annotation/testing/sample-annotations';
import type { Frame, Guide } from '#model/guide/guide';
import { sampleFrame, sampleGuide, samplePicture } from '#model/guide/testing/sample-guide';
import type { Match } from '#model/matching/match-template';
import { findImageMatch, findRepeat } from '#page/drawing/matching/find-image-match';
import { runPictureTask } from '#page/drawing/pool/picture-pool';
import { handleExport } from '#page/export/dispatch';
import { changeOpenGuide, closeGuide, handleViewGuide } from '#page/guides/open-guide';
import { emptyDisk, onDisk } from '#page/guides/testing/memory-store';
import { noGuide } from '#page/hub/guide-state';
import { changeHub, currentHub, initialHub } from '#page/hub/store';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { handleAutoBlur } from './auto-blur';
import { withLateBlurs } from './late-blurs';
import { handleAutoCrop, handleConfirmMassCrop, handleUndoMassCrops } from './mass-crop';

/** A picture's text is its name, which decides what the fake workers make of it. */
const frameNamed = (name: string) => sampleFrame(samplePicture(name));
const matches: Readonly<Record<string, Match>> = {
  barely: { x: 10, y: 20, score: 0.8, scale: 0.9 },
  larger: { x: 30, y: 40, score: 0.99, scale: 1.5 },
  absent: { x: 0, y: 0, score: 0.79, scale: 1 },
};
const repeat = { x: 50, y: 60, score: 0.99, scale: 1 };
const size = { width: 1920, height: 1080 };
const blur = make('blur', [500, 600, 100, 20]) as BlurAnnotation;
const source = { frameIndex: 0, picture: samplePicture('unsaved'), blur };
const crop = {
  x: 100.1,
  y: 50,
  width: 800,
  height: 600,
  originalWidth: 1920,
  originalHeight: 1080,
};
const arrow = make('arrow', [1000, 700, -300, -300]);
/** Runs during the first rendering. */
let meanwhile: (() => unknown) | undefined;

async function fakeTask(name: string, input: { picture?: Blob; sourceImage?: Blob }) {
  const text = await (input.picture ?? input.sourceImage)?.text();
  if (text === 'broken') throw new Error('Cannot decode');
  if (name === 'measure') return text === 'lower' ? { ...size, height: 1000 } : size;
  if (name === 'transform') return { picture: samplePicture('cropped') };
  const interruption = meanwhile;
  meanwhile = undefined;
  await interruption?.();
  return samplePicture('rendered');
}

async function open(frames: readonly Frame[], changes: Partial<Guide> = {}): Promise<Guide> {
  const steps = frames.map((_, at) => ({
    id: `s${at}`,
    title: '',
    description: '',
    frameIndex: at,
  }));
  const renderedFrames = frames.map(({ sourceImage }) => sourceImage);
  const guide = sampleGuide({ id: 'a', frames, renderedFrames, steps, ...changes });
  emptyDisk(guide);
  await handleViewGuide(guide);
  return guide;
}

const openFrames = () => currentHub().currentGuide?.frames ?? [];
const changeFrame = (index: number, change: Partial<Frame>) =>
  changeOpenGuide((guide) => ({
    ...guide,
    frames: guide.frames.map((frame, at) => (at === index ? { ...frame, ...change } : frame)),
  }));

beforeEach(() => {
  changeHub({ ...initialHub, isFullyAuthenticated: true });
  pretendSignIn('anna');
  meanwhile = undefined;
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  vi.mocked(runPictureTask).mockImplementation(fakeTask as typeof runPictureTask);
  vi.mocked(findImageMatch).mockReset();
  vi.mocked(findImageMatch).mockImplementation(
    async (_source, _roi, target) => matches[await target.text()],
  );
  vi.mocked(findRepeat).mockResolvedValue(repeat);
});

test('auto-blur: copies grow but never shrink, and a frame that cannot be searched is counted', async () => {
  const guide = await open(['larger', 'barely', 'broken', 'absent', 'larger'].map(frameNamed));
  await handleAutoBlur('a', source);
  expect(openFrames().map(({ annotations }) => annotations)).toMatchObject([
    [],
    [{ type: 'blur', x: 10, y: 20, width: 100, height: 20 }],
    [],
    [],
    [{ type: 'blur', x: 30, y: 40, width: 150, height: 30 }],
  ]);
  const rendered = currentHub().currentGuide?.renderedFrames ?? [];
  const isKept = rendered.map((picture, at) => picture === guide.renderedFrames[at]);
  expect(isKept).toEqual([true, false, true, true, false]);
  expect(vi.mocked(findImageMatch).mock.lastCall?.[0]).toBe(source.picture);
  expect(currentHub().topNotification).toMatchObject({
    persistent: true,
    message: expect.stringMatching(/applied to 2 .* could not be searched: 1\./),
  });
});

test('auto-blur: the frame of a deleted step is blurred but not counted, and an empty one skipped', async () => {
  await open(['source', 'barely', 'larger', ''].map(frameNamed));
  changeOpenGuide((guide) => ({ ...guide, steps: guide.steps.slice(0, 2) }));
  await handleAutoBlur('a', source);
  expect(openFrames().map(({ annotations }) => annotations.length)).toEqual([0, 1, 1, 0]);
  expect(findImageMatch).toHaveBeenCalledTimes(2);
  expect(currentHub().topNotification?.message).toBe(
    'Blur has been applied to 1 additional images.',
  );
});

test('auto-blur: edits made during the run stay, and changed or new pictures are searched', async () => {
  await open(['source', 'barely', 'absent', 'barely'].map(frameNamed));
  const drawn = make('blur', [0, 0, 50, 50]);
  meanwhile = () => {
    changeFrame(1, { annotations: [arrow, drawn] });
    changeFrame(2, frameNamed('larger'));
    changeFrame(3, frameNamed('absent'));
    changeOpenGuide((guide) => ({ ...guide, frames: [...guide.frames, frameNamed('barely')] }));
  };
  await handleAutoBlur('a', source);
  expect(openFrames().map(({ annotations }) => annotations)).toMatchObject([
    [],
    [arrow, drawn, { x: 10 }, { x: repeat.x }],
    [{ x: 30 }],
    [],
    [{ x: 10 }],
  ]);
  expect(currentHub().topNotification?.message).toBe(
    'Blur has been applied to 2 additional images.',
  );
});

test('two auto-blurs at once, four matches at a time: the second looks past what the first has blurred', async () => {
  await open(Array.from({ length: 9 }, () => frameNamed('barely')));
  let running = 0;
  let most = 0;
  vi.mocked(findImageMatch).mockImplementation(async (_source, _roi, target) => {
    most = Math.max(most, ++running);
    const name = await target.text();
    running--;
    return matches[name];
  });
  await Promise.all([handleAutoBlur('a', source), handleAutoBlur('a', source)]);
  expect(openFrames().map(({ annotations }) => annotations.map(({ x }) => x))).toEqual([
    [],
    ...Array.from({ length: 8 }, () => [10, 10, repeat.x]),
  ]);
  expect(most).toBe(4);
  // None was searched in vain.
  expect(findImageMatch).toHaveBeenCalledTimes(16);
});

test('auto-blur: all places that can be right are blurred, and each one that was blurred before is looked past', async () => {
  const drawn = make('blur', [90, 90, 200, 200]);
  await open([frameNamed('source'), { ...frameNamed('entries'), annotations: [drawn] }]);
  const place = { x: 10, y: 10, score: 0.9, scale: 1 };
  const others = [100, 200].map((x) => ({ ...place, x, y: 100 }));
  vi.mocked(findImageMatch).mockResolvedValue({ ...place, others });
  // The first place again.
  vi.mocked(findRepeat).mockResolvedValueOnce({ ...place, x: 11 });
  await handleAutoBlur('a', source);
  expect(openFrames()[1]?.annotations.map(({ x }) => x)).toEqual([90, 10, 100, 200, repeat.x]);
});

test('auto-blur: a place that was found is blurred, though the search for a second one fails', async () => {
  const drawn = make('blur', [0, 0, 50, 50]);
  await open([frameNamed('source'), { ...frameNamed('barely'), annotations: [drawn] }]);
  vi.mocked(findRepeat).mockResolvedValue(undefined);
  await handleAutoBlur('a', source);
  expect(openFrames()[1]?.annotations).toMatchObject([drawn, { x: 10 }]);
  expect(currentHub().topNotification?.message).toMatch(/applied to 1 .* not be searched: 1\./);
});

test('auto-blurs end without a message when their guide is deleted, also one that waits for its turn', async () => {
  await open(['source', 'barely'].map(frameNamed));
  const runs = [handleAutoBlur('a', source), handleAutoBlur('a', source)];
  changeHub(noGuide);
  emptyDisk();
  await Promise.all(runs);
  expect(currentHub()).toMatchObject({ notifications: [], topNotification: undefined });
});

test('auto-blur: a rendering that fails changes nothing', async () => {
  const guide = await open(['source', 'barely', 'larger'].map(frameNamed));
  meanwhile = () => Promise.reject(new Error('Out of memory'));
  await handleAutoBlur('a', source);
  expect(openFrames()).toBe(guide.frames);
  expect(currentHub().topNotification?.message).toBe('Auto-blur failed.');
  expect(currentHub().notifications).toMatchObject([{ status: 'error', message: 'Out of memory' }]);
});

test('a blur outlives the save of an editor that has cropped and resized its frame', async () => {
  const frame = frameNamed('larger');
  await open([frameNamed('source'), frame]);
  await handleAutoBlur('a', source);
  const area = { x: 10, y: 10, width: 400, height: 200 };
  const data = samplePicture('edited');
  const cropped = changePicture(loadEntry(frame, size), (one) =>
    cropEntry(one, area, { ...area, data }),
  );
  const entry = changePicture(cropped, (one) =>
    resizeEntry(one, { data, width: 800, height: 400 }),
  );
  const edited = { frame: frameOf(entry), renderedImage: data, clickPoint: null };
  const origin = { frame, carryOver: entry.baseImage.carryOver };
  const merged = await withLateBlurs({ guideId: 'a', frameIndex: 1 }, edited, origin);
  expect(merged.frame.annotations).toMatchObject([{ x: 40, y: 60, width: 300, height: 60 }]);
  expect(await merged.renderedImage.text()).toBe('rendered');
});

test('a blur that the user has deleted in the editor does not come back', async () => {
  const frame = { ...frameNamed('one'), annotations: [blur] };
  await open([frame]);
  const edited = {
    frame: { ...frame, annotations: [] },
    renderedImage: frame.sourceImage,
    clickPoint: null,
  };
  expect(await withLateBlurs({ guideId: 'a', frameIndex: 0 }, edited, { frame })).toBe(edited);
});

test('an editor cannot save over a mass crop that has ended since it was opened', async () => {
  const frame = frameNamed('uncut 1');
  const guide = await open([frame]);
  const edited = { frame, renderedImage: frame.sourceImage, clickPoint: null };
  const save = () => withLateBlurs({ guideId: 'a', frameIndex: 0 }, edited, { frame });
  // The same picture, read again.
  changeFrame(0, frameNamed('uncut 1'));
  expect(await save()).toBe(edited);
  changeFrame(0, frame);
  await handleConfirmMassCrop(guide, [0], crop);
  await expect(save()).rejects.toThrow('another image');
});

test('mass crop offers only other frames of that size that a step shows', async () => {
  await open(['source', 'same', 'lower', 'broken', 'same', 'unused'].map(frameNamed));
  changeOpenGuide((guide) => ({ ...guide, steps: guide.steps.slice(0, -1) }));
  await handleAutoCrop('a', 0, { ...crop, originalWidth: 5 });
  expect(currentHub()).toMatchObject({ dialogs: [], topNotification: { type: 'info' } });
  await handleAutoCrop('a', 0, crop);
  expect(currentHub().dialogs).toMatchObject([{ props: { matchingFrameIndices: [1, 4] } }]);
});

test.each(['open', 'closed'])(
  'mass crop of a guide that is %s by then keeps what was done meanwhile',
  async (state) => {
    const focused = {
      ...frameNamed('one'),
      isFocused: true,
      originalImage: samplePicture('whole'),
    };
    const clicks = [
      { x: 900.1 / 1920, y: 50 / 1080 },
      { x: 901.1 / 1920, y: 0.5 },
    ];
    const steps = clicks.map((clickPoint, at) => ({
      id: `s${at}`,
      title: '',
      description: '',
      frameIndex: 0,
      clickPoint,
    }));
    const guide = await open([focused, frameNamed('two')], { steps });
    const replaced = frameNamed('replaced');
    meanwhile = async () => {
      changeFrame(0, { annotations: [arrow, make('rectangle', [0, 0, 200, 50])] });
      changeFrame(1, replaced);
      changeOpenGuide((latest) => ({ ...latest, title: 'Renamed' }));
      if (state === 'closed') await closeGuide('library');
    };
    await handleConfirmMassCrop(guide, [0, 1], crop);
    const saved = onDisk('a');
    expect(saved?.frames[0]).toEqual({
      sourceImage: expect.any(Blob),
      annotations: [{ ...arrow, x: 899.9, y: 650 }],
      isFocused: false,
    });
    expect(await saved?.frames[0]?.sourceImage.text()).toBe('cropped');
    expect(saved?.frames[1]?.sourceImage).toBe(replaced.sourceImage);
    expect(saved).toMatchObject({
      title: 'Renamed',
      steps: [{ clickPoint: { x: expect.closeTo(1, 9), y: 0 } }, { clickPoint: null }],
    });
    // Closing is a version of its own.
    expect(saved?.history).toHaveLength(state === 'open' ? 1 : 2);
    expect(currentHub().topNotification?.message).toBe('Crop applied to 1 images.');
  },
);

test.each([
  ['auto-blur', () => handleAutoBlur('a', source)],
  ['mass crop', (guide: Guide) => handleConfirmMassCrop(guide, [1], crop)],
])('a publication that is asked for during %s shows its result', async (_, hide) => {
  const guide = await open(['source', 'barely'].map(frameNamed));
  let publishing: Promise<void> | undefined;
  meanwhile = () => {
    publishing = handleExport('kb');
  };
  await hide(guide);
  await publishing;
  const [dialog] = currentHub().dialogs;
  const { guide: published } = { ...(dialog?.props as { guide?: Guide }) };
  expect(dialog?.name).toBe('publishToKB');
  expect(await published?.renderedFrames[1]?.text()).toBe('rendered');
  expect(onDisk('a')?.frames).toEqual(published?.frames);
});

test('mass crop: one picture that fails leaves all frames as they were', async () => {
  const guide = await open(['one', 'broken'].map(frameNamed));
  await handleConfirmMassCrop(guide, [0, 1], crop);
  expect(openFrames()).toBe(guide.frames);
  expect(currentHub().topNotification?.type).toBe('error');
});

test('mass crops are taken back with their pictures and clicks, and later blurs move back', async () => {
  const frames = [{ ...frameNamed('one'), annotations: [arrow] }, frameNamed('two')];
  const guide = await open(frames);
  const clickPoint = { x: 0.01, y: 0.01 };
  changeOpenGuide((latest) => ({
    ...latest,
    steps: latest.steps.map((step) => ({ ...step, clickPoint })),
  }));
  const first = await handleConfirmMassCrop(guide, [0, 1], crop);
  const cropped = { ...guide, frames: openFrames() };
  const second = await handleConfirmMassCrop(cropped, [0], crop);
  expect(onDisk('a')?.steps).toMatchObject([{ clickPoint: null }, { clickPoint: null }]);
  const late = make('blur', [10, 20, 30, 40]);
  changeFrame(1, { annotations: [late] });

  await handleUndoMassCrops('a', [Promise.resolve(first), Promise.resolve(second)]);
  const saved = onDisk('a');
  expect(saved?.frames[0]).toEqual(frames[0]);
  expect(saved?.renderedFrames[0]).toBe(guide.renderedFrames[0]);
  expect(saved?.frames[1]).toEqual({
    ...frames[1],
    annotations: [{ ...late, x: 110.1, y: 70 }],
  });
  expect(await saved?.renderedFrames[1]?.text()).toBe('rendered');
  expect(saved?.steps).toMatchObject([{ clickPoint }, { clickPoint }]);
});
