/*
 * Feeds damaged and unusual guide files through the import and checks that whatever is accepted
 * can also be listed, opened, drawn, exported and deleted. One complete guide serves as the model.
 * Small tests change it by hand, and one long test mutates it with a seeded generator and passes
 * each imported guide to a shared routine that runs it through the program. The tests share one
 * store and one user, so the store is emptied before each test and after each imported round.
 */
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { beforeEach, expect, test, vi } from 'vitest';
import type { Guide } from '#model/guide/guide';
import { guideStepCounts, readWithEmbedded } from '#model/guide/steps/embedded';
import { flattenGuide } from '#model/guide/steps/flatten';
import { numberDocumentSteps } from '#model/guide/steps/numbering';
import type { StoredGuide } from '#model/guide/stored-guide';
import { drawGifFrame } from '#page/drawing/gif/draw-frame';
import { createGifStage } from '#page/drawing/gif/stage';
import { renderFrameWithAnnotations } from '#page/drawing/render-frame';
import { createScene, createStage } from '#page/drawing/slide-frames/scenes';
import { Editor } from '#page/editor/Editor';
import { generators } from '#page/export/testing/documents';
import { testExportInput } from '#page/export/testing/test-guide';
import { guideFile } from '#page/guides/files/guide-file';
import { importData } from '#page/guides/files/import';
import {
  deleteAllDataForUser,
  deleteGuide,
  getGuideById,
  getGuidesForUser,
} from '#page/guides/store';
import { pretendOpen } from '#page/guides/testing/open-guide';
import { changeHub, initialHub } from '#page/hub/store';
import { writeGuide } from '#page/outside/guide-database';
import { toSlide } from '#page/video/step-slides';

const picture = Object.assign(document.createElement('canvas'), {
  width: 40,
  height: 30,
}).toDataURL();
const time = '2026-01-01T10:00:00.000Z';
const box = { id: 1, x: 2, y: 2, width: 20, height: 10, color: '#ff0000', lineWidth: 2 };
const annotations = [
  { ...box, type: 'rectangle', fill: '#00ff00', opacity: 0.5, overlay: false },
  { ...box, type: 'arrow', hasShadow: true },
  { ...box, type: 'freehand', points: [{ x: 1, y: 1 }] },
  { ...box, type: 'text', text: 'Here', fontSize: 12, fontFamily: 'Arial' },
  { ...box, type: 'numbering', number: 1, size: 10 },
  { ...box, type: 'blur', blurType: 'pixelate', pixelSize: 4 },
  { ...box, type: 'areaZoom', zoomLevel: 2, shape: 'circle' },
  { ...box, type: 'image', src: picture },
];
/**
 * Has members and a step kind with fields missing, so that both unknown and absent data are
 * covered. Step c has no title or description, and each fromTheFuture member stands for data that
 * the import has to carry along unread.
 */
const good = {
  id: 'g',
  title: 'Hello',
  description: '<p>Text</p>',
  language: 'en-GB',
  folderId: 'folder',
  tags: ['tag'],
  history: [{ version: 1, user: 'a@b.c', userName: 'A', timestamp: time, action: 'created' }],
  steps: [
    { id: 'a', title: 'A', description: '', frameIndex: 0, clickPoint: { x: 0.5, y: 0.5 } },
    { id: 'b', title: 'B', stepType: 'warning', isSubStep: true, youtubeVideoId: 'abcdefghijk' },
    { id: 'c', stepType: 'embedded_guide', embeddedGuideId: 'other', fromTheFuture: [1] },
  ],
  frames: [{ sourceImage: picture, annotations }],
  renderedFrames: [picture],
  videoFiles: [{ base64: 'data:video/webm;base64,QUJD', name: 'a.webm', type: 'video/webm' }],
  videoNames: ['Video'],
  videoRecordedAt: [time],
  videoDimensions: { width: 40, height: 30 },
  fromTheFuture: { kept: true },
};

/**
 * JSON decides what becomes of some of these: an undefined member vanishes, while undefined in an
 * array turns into null. The lone surrogate survives as an escape and makes encodeURIComponent
 * throw. An object whose toString is 1 throws when it is converted to a string.
 */
const oddValues: unknown[] = [
  undefined,
  null,
  true,
  -1,
  0.5,
  1e9,
  '',
  'x',
  '\ud800',
  [],
  [null],
  [{}],
  {},
  { toString: 1 },
];

/** Seeded, so that a failure can be repeated. */
function randomPicker(seed: number) {
  // The seed must not be a multiple of 2147483647, or the state would stay at 0 and the first
  // choice would always win.
  let state = seed;
  return <T,>(choices: readonly T[]) => {
    // The product stays below 2^53, so the arithmetic is exact and the sequence is the same on
    // every machine.
    state = (state * 48_271) % 2_147_483_647;
    // An empty list gives an index of NaN and so undefined, which mutate relies on for objects
    // without keys.
    return choices[state % choices.length];
  };
}

/** Replaces one member, at a random depth. */
function mutate(value: unknown, pick: ReturnType<typeof randomPicker>, isRoot = true): unknown {
  // The root is kept if it is an object or array, so a mutated guide is still an object. Below it,
  // one pick in six replaces a whole branch, and the others go one level deeper until they reach a
  // plain value.
  if (typeof value !== 'object' || value === null || (!isRoot && pick([1, 0, 0, 0, 0, 0])))
    return pick(oddValues);
  const key = pick(Object.keys(value)) ?? 'new';
  // Copies each level on the way down, because the model guide is used again in later rounds and
  // tests.
  const copy = Array.isArray(value) ? [...value] : { ...value };
  return Object.assign(copy, { [key]: mutate(Reflect.get(value, key), pick, false) });
}

/**
 * Rejects when the import does, and gives undefined when the file yields no guide. Callers that
 * expect a refusal depend on this difference.
 */
async function importJson(json: string | Blob): Promise<Guide | undefined> {
  const { importedGuides } = await importData('anna', new File([json], 'a.veld'), () => {});
  return importedGuides[0];
}

/**
 * A promise, created once for the file and awaited in each use, where the guide at hand is added
 * to its result.
 */
const exportSettings = testExportInput({ logo: null });

/** A frame that cannot be decoded fails an export, with a message that says so. */
function allowBrokenPicture(error: unknown): void {
  // Another message fails this expectation inside the catch handler, which rejects the export and
  // with it the test.
  expect(error).toHaveProperty('message', 'Failed to load image for compression.');
}

/** Lists, opens, draws and exports a stored guide. */
async function use(id: string): Promise<void> {
  const list = await getGuidesForUser('anna');
  expect(guideStepCounts(list).has(id)).toBe(true);
  const guides = await readWithEmbedded(id, getGuideById);
  const guide = guides.get(id);
  if (!guide) throw new Error('The guide is not stored');
  expect(list.find((item) => item.id === id)?.steps).toEqual(guide.steps);
  expect(guide.renderedFrames).toHaveLength(guide.frames.length);

  // The editor gets no props, so the guide has to be open before it renders.
  pretendOpen(guide);
  const onUncaughtError = vi.fn();
  const root = createRoot(document.createElement('div'), { onUncaughtError });
  // Without flushSync the render would only be scheduled, and the unmount below would come before
  // any component had run.
  flushSync(() => root.render(<Editor />));
  root.unmount();
  expect(onUncaughtError.mock.calls).toEqual([]);

  const design = { primaryColor: '#1a73e8', logoMaxWidth: 35 };
  const stage = createStage(design, true);
  const size = { width: 160, height: 90 };
  const gifStage = await createGifStage({ size, design, includeSubtitles: true });
  for (const entry of flattenGuide(guide, guides.values())) {
    const slide = toSlide(entry, { includeStepNumbers: true, durationPerStep: 1 });
    (await createScene(stage, slide, false)).close();
    await drawGifFrame(gifStage, { kind: 'step', ...slide });
  }
  numberDocumentSteps(guide.steps);
  // These two lines are checks without an expect: a malformed language tag and an invalid date
  // each throw a RangeError.
  const dates = new Intl.DateTimeFormat(guide.language);
  for (const { timestamp } of guide.history) dates.format(new Date(timestamp));
  for (const frame of guide.frames)
    if (frame.sourceImage.size) await renderFrameWithAnnotations(frame);
  const input = { ...(await exportSettings), guide, allGuides: [...guides.values()] };
  const formats = ['docx', 'pptx', 'html', 'tutorial', 'markdown'] as const;
  await Promise.all(formats.map((format) => generators[format](input).catch(allowBrokenPicture)));
  // Closes the circle: the guide is written to a file again, and reading that file must give equal
  // steps.
  expect((await importJson((await guideFile(guide)).blob))?.steps).toEqual(guide.steps);
}

beforeEach(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.stubGlobal('desktopApi', { setDefaultExportDirectory: vi.fn() });
  changeHub({ ...initialHub, isFullyAuthenticated: true });
  await deleteAllDataForUser('anna');
});

test('a good file keeps every member, unknown ones too', async () => {
  const {
    id: _id,
    frames: _frames,
    renderedFrames: _rendered,
    videoFiles: _videos,
    ...rest
  } = good;
  const guide = await importJson(JSON.stringify(good));
  // Members added by the import are tolerated, but arrays must keep their length. The four members
  // taken out above are not compared here.
  expect(guide).toMatchObject(rest);
  // Leaves out the last annotation, the image, so that one must stay at the end of the list.
  expect(guide?.frames[0]?.annotations.slice(0, -1)).toEqual(annotations.slice(0, -1));
});

test('members of the wrong type count as absent', async () => {
  // Nothing of this step survives: it has no id and gets 'step', and frameIndex 3 becomes null
  // because the file has no frames.
  const step = { clickPoint: { x: 'a' }, stepType: 7, frameIndex: 3, embeddedGuideId: {} };
  const guide = await importJson(JSON.stringify({ id: 'g', steps: [step], videoNames: 7 }));
  expect(guide?.steps).toEqual([{ id: 'step', title: '', description: '', frameIndex: null }]);
});

test('an unknown annotation still keeps the source from being shown', async () => {
  const frames = [{ sourceImage: picture, annotations: [{ type: 'redaction' }] }];
  const guide = await importJson(JSON.stringify({ id: 'g', steps: [], frames }));
  expect(guide?.renderedFrames.map(({ size }) => size)).toEqual([0]);
});

test('a file nested too deeply to be read back is rejected', async () => {
  // The text is well-formed JSON, so it is the depth of 1000 arrays that leads to the refusal.
  const deep = '['.repeat(1000) + ']'.repeat(1000);
  await expect(importJson(`{"id":"g","steps":[],"a":${deep}}`)).rejects.toThrow('Invalid JSON');
});

test('whatever imports also lists, opens and exports', { timeout: 300_000 }, async () => {
  const pick = randomPicker(20_260_101);
  const rounds = 150;
  let imported = 0;
  for (let round = 0; round < rounds; round++) {
    const steps = mutate(good.steps, pick);
    // Together with the steps above and the two mutations of the whole guide below, each round
    // makes five changes, and the last two may strike the same place again.
    const frames = [{ sourceImage: picture, annotations: mutate(mutate(annotations, pick), pick) }];
    const json = JSON.stringify(mutate(mutate({ ...good, steps, frames }, pick), pick));
    // A refused import is a valid outcome and skips the round.
    const guide = await importJson(json).catch(() => undefined);
    if (!guide) continue;
    imported++;
    await expect(use(guide.id), `Using ${json}`).resolves.toBeUndefined();
    await deleteAllDataForUser('anna');
  }
  // Guards against a pass by refusing nearly everything: of 150 rounds, at least 51 must import.
  expect(imported).toBeGreaterThan(rounds / 3);
});

test.each([
  { steps: [{ id: 's', youtubeVideoId: '\ud800' }] },
  { steps: [null] },
  { frames: 7 },
  { tags: [{}] },
  { modifiedAt: { toString: 1 } },
])('a record stored with %j is listed, and can be deleted', async (damage) => {
  await importJson(JSON.stringify(good));
  // Goes past the import and its checks, straight into the database. The damage is spread last, so
  // it wins over the sound members.
  await writeGuide({
    id: 'bad',
    userId: 'anna',
    title: 'Bad',
    ...damage,
  } as unknown as StoredGuide);
  expect(await getGuidesForUser('anna')).toContainEqual(
    expect.objectContaining({ id: 'bad', title: 'Bad', tags: [] }),
  );
  await deleteGuide('bad');
  // The good guide imported at the start is the one that remains, so deleting the damaged record
  // must not touch it.
  expect(await getGuidesForUser('anna')).toHaveLength(1);
});
