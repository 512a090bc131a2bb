/*
 * Tests how saves and focus changes from the image editor reach the stored guide while other
 * things happen meanwhile. Each test starts with guide 'a' open and both guides on an in-memory
 * disk, runs a handler, then reads the result from that disk or from the hub. Picture work is
 * faked, so decoding succeeds or fails by which Blob is passed.
 */
import { beforeEach, expect, test, vi } from 'vitest';

// Hoisted above the imports, so modules that read the navigator while they load already find this
// one.
vi.hoisted(() => vi.stubGlobal('navigator', { language: 'en' }));
vi.mock('#page/guides/store', () => import('#page/guides/testing/memory-store'));
vi.mock('#page/session/usage');
vi.mock('#page/drawing/pool/picture-pool', () => ({ runPictureTask: fakePictureTask }));

import { sampleFrame, sampleGuide, samplePicture } from '#model/guide/testing/sample-guide';
import { changeOpenGuide, handleViewGuide } from '#page/guides/open-guide';
import { disk, emptyDisk, onDisk } from '#page/guides/testing/memory-store';
import { changeHub, currentHub, initialHub } from '#page/hub/store';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { handleDeleteImageFromEditor, handleSaveFrame } from './edit-frame';
import { handleBulkToggleFocus, handleToggleFocus } from './focus';

/**
 * Recognised by identity: only this very Blob makes the fake picture task throw.
 */
const broken = samplePicture('broken');

/**
 * A function declaration, because the mock factory above refers to it and is hoisted. `broken` is
 * read only once a task runs.
 */
async function fakePictureTask(name: string, { picture }: { picture?: Blob }) {
  if (picture === broken) throw new Error('Cannot decode');
  const size = { width: 1920, height: 1080 };
  if (name === 'cutFocusWindow') return { focusedImage: samplePicture('cut'), originalSize: size };
  return name === 'measure' ? size : samplePicture('rendered');
}

const pictures = [samplePicture('one'), samplePicture('two'), broken];
const guide = sampleGuide({
  id: 'a',
  frames: pictures.map(sampleFrame),
  renderedFrames: pictures,
  steps: ['one', 'two', 'broken'].map((id, frameIndex) => ({
    id,
    title: id,
    description: '',
    frameIndex,
    clickPoint: { x: 0.25, y: 0.5 },
  })),
});
/**
 * Has the same step ids and frames as guide 'a', so a save that went by the open guide instead of
 * the target's id would change it.
 */
const other = sampleGuide({ ...guide, id: 'b' });
const target = { guideId: 'a', stepId: 'two', frameIndex: 1 };
/**
 * The null click point marks the step that was saved: the other steps keep theirs.
 */
const edited = {
  frame: sampleFrame(samplePicture('edited')),
  renderedImage: samplePicture('drawn'),
  clickPoint: null,
};

beforeEach(async () => {
  changeHub({ ...initialHub, isFullyAuthenticated: true });
  pretendSignIn('anna');
  emptyDisk(guide, other);
  await handleViewGuide(guide);
});

/**
 * Frames without the flag count as not focused, so the lists compare as plain booleans.
 */
const focusedOnDisk = () => onDisk('a')?.frames.map(({ isFocused }) => Boolean(isFocused));
const failWrites = () => (disk.work = () => Promise.reject(new Error('Disk full')));

test.each([
  [
    'its steps were reordered',
    () => changeOpenGuide((now) => ({ ...now, steps: now.steps.toReversed() })),
  ],
  ['another guide was opened', () => handleViewGuide(other)],
])('a save reaches its guide and step after %s, without a history entry', async (_, meanwhile) => {
  await meanwhile();
  expect(await handleSaveFrame(target, edited)).toBe(true);
  const saved = onDisk('a');
  expect(saved?.frames[1]).toBe(edited.frame);
  expect(saved?.renderedFrames[1]).toBe(edited.renderedImage);
  // Exactly one step has lost its click point, and it is the one named in the target.
  expect(saved?.steps.filter((step) => !step.clickPoint).map(({ id }) => id)).toEqual(['two']);
  expect(saved).toMatchObject({ history: [], modifiedAt: expect.any(String) });
  expect(onDisk('b')).toBe(other);
});

test('a save that cannot be written, or whose step lost its picture, is not reported as done', async () => {
  failWrites();
  expect(await handleSaveFrame(target, edited)).toBe(false);
  expect(currentHub().topErrors[0]?.message).toContain('Disk full');
  // The open guide keeps the old frame too, unlike a focus that fails to be written.
  expect(currentHub().currentGuide?.frames[1]).toBe(guide.frames[1]);

  // With its picture deleted, the step has nothing to save onto, so the error is a different one
  // from the disk's.
  await handleDeleteImageFromEditor(target);
  expect(await handleSaveFrame(target, edited)).toBe(false);
  expect(currentHub().topErrors[0]?.message).toContain('The step has been deleted');
});

test('toggling several steps focuses some and restores others, and keeps an edit made meanwhile', async () => {
  await handleToggleFocus('one');
  expect(focusedOnDisk()).toEqual([true, false, false]);
  // Not awaited yet, so the renaming below lands while the pictures are in work. 'one' is focused
  // and gets restored, 'two' gets focused, and 'gone' matches no step and is passed over.
  const toggling = handleBulkToggleFocus(['one', 'gone', 'two']);
  changeOpenGuide((now) => ({ ...now, title: 'Renamed' }));
  await toggling;
  expect(focusedOnDisk()).toEqual([false, true, false]);
  expect(onDisk('a')).toMatchObject({ title: 'Renamed', history: [] });
  // Toggling the focus sets no modification time, whereas a save from the editor does.
  expect(onDisk('a')?.modifiedAt).toBeUndefined();
  expect(currentHub().topNotification?.type).toBe('success');
});

test('a picture that cannot be focused is reported, and the others are focused', async () => {
  await handleBulkToggleFocus(['broken', 'two']);
  expect(focusedOnDisk()).toEqual([false, true, false]);
  expect(currentHub().topErrors[0]?.message).toContain('Cannot decode');
  // One failure among several is enough to withhold the success message, though 'two' was focused.
  expect(currentHub().topNotification).toBeUndefined();
});

test('a focus that cannot be written is reported, and stays in the open guide', async () => {
  failWrites();
  await handleToggleFocus('one');
  expect(currentHub().topErrors[0]?.message).toContain('Disk full');
  expect(currentHub().currentGuide?.frames[0]?.isFocused).toBe(true);
});
