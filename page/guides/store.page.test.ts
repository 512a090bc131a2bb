/*
 * Runs the guide store against the browser's own IndexedDB and private file system. Most tests
 * save with `addOrUpdateGuide`, read back with `getGuideById` and compare the bytes; the helpers
 * at the end open the databases directly where the stored form or the number of media matters.
 * Failures come from spies on `IDBObjectStore`, from `failWrite` and from files that change after
 * they were picked. Such a fault has to be lifted before the test saves again. Tests share the
 * databases, so each one begins by emptying both accounts.
 */
import { openDB } from 'idb';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { Guide } from '#model/guide/guide';
import { sampleFrame, illustratedGuide, samplePicture } from '#model/guide/testing/sample-guide';
import { writeGuide } from '#page/outside/guide-database';
import { removePrivateFiles } from '#page/outside/private-files';
import {
  openRecording,
  releaseRecording,
  removeRecording,
} from '#page/outside/recordings/recordings';
import { storeRecording } from '#page/outside/recordings/testing/store-recording';
import { createVideoFile, recordingsWithVideo } from '#page/outside/recordings/video-folder';
import {
  addOrUpdateGuide,
  changeStoredGuide,
  createFolder,
  deleteAllDataForUser,
  deleteFolderAndReassignGuides,
  deleteGuide,
  getFoldersForUser,
  getGuideById,
  getGuidesForUser,
  getStoredPicture,
  isRecordingStored,
  sweepMedia,
  updateFolder,
} from './store';
import { contentsOf } from './testing/contents';
import { failWrite } from './testing/fail-write';

/**
 * The two must differ, or a source and a rendered picture that changed places would go unnoticed.
 */
const pixel = 'data:image/png;base64,iVBORw0KGgoAAAANSUhEUg==';
const other = 'data:image/png;base64,AAAANSUhEUiVBORw0KGgoA==';

beforeEach(async () => {
  // Damaged records and unreadable videos are logged on purpose, which would clutter the output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // The exact media counts below hold only when nothing is left from the test before.
  await Promise.all(['anna', 'ben'].map(deleteAllDataForUser));
});

describe('a guide round-trips', () => {
  const source = samplePicture('source');
  const rendered = samplePicture('rendered');
  const pasted = samplePicture('pasted');
  const box = { id: 1, x: 0, y: 0, width: 9, height: 9, color: '', lineWidth: 0 };
  const guide = illustratedGuide({
    frames: [{ sourceImage: source, annotations: [{ ...box, type: 'image', src: pasted }] }],
    renderedFrames: [rendered],
    videoFiles: [
      new File(['first'], 'a.webm', { type: 'video/webm' }),
      new File(['second'], '', { type: 'video/mp4' }),
    ],
  });

  test('with its pictures and videos', async () => {
    await addOrUpdateGuide(guide);
    const found = await getGuideById(guide.id);
    expect(await contentsOf(found)).toEqual(['source', 'rendered', 'first', 'second']);
    // `contentsOf` leaves out pictures inside annotations, so the pasted one is checked by its
    // size: the text `pasted` has 6 bytes.
    expect(found?.frames[0]?.annotations[0]).toMatchObject({ type: 'image', src: { size: 6 } });
    // A missing name and a missing type are filled in separately: the second file gets the default
    // name but keeps its own `video/mp4`.
    expect(found?.videoFiles).toMatchObject([
      { name: 'a.webm', type: 'video/webm' },
      { name: 'video.webm', type: 'video/mp4' },
    ]);
  });

  test('and writes each picture and video once', async () => {
    await addOrUpdateGuide(guide);
    await addOrUpdateGuide({ ...guide, title: 'New title' });
    await changeStoredGuide(guide.id, (stored) => ({ ...stored, isFavorite: true }));
    await addOrUpdateGuide({ ...guide, id: 'guide_copy' });
    // The five are source, rendered and pasted picture and two videos. The new title, the change
    // through the stored record and the copy under another id all reuse the keys of media already
    // written.
    expect(await mediaCount()).toBe(5);
    await deleteGuide(guide.id);
    await sweepMedia();
    // The copy still references the media of the deleted guide, so the sweep has to spare them.
    expect(await contentsOf(await getGuideById('guide_copy'))).toHaveLength(4);
  });
});

test('a frame that no step shows stays in memory only', async () => {
  const frames = ['secret', 'shown'].map((name) => ({
    ...sampleFrame(samplePicture(name)),
    originalImage: samplePicture(`whole ${name}`),
  }));
  const guide = illustratedGuide({ frames, renderedFrames: frames.map((one) => one.sourceImage) });
  await addOrUpdateGuide(guide);
  // Dropping the first step leaves the frame `secret` without a step that shows it. The guide
  // returned by the save still has both frames; the record on disk does not.
  const shorter = { ...guide, steps: guide.steps.slice(1) };
  expect((await addOrUpdateGuide(shorter)).guide.frames).toEqual(frames);
  const stored = await getGuideById(guide.id);
  // The hidden frame is emptied but keeps its place, so the other one stays at index 1 and the
  // `frameIndex` of its step still fits. Sources come first in this list, then the rendered
  // pictures.
  expect(await contentsOf(stored)).toEqual(['', 'shown', '', 'shown']);
  expect(await stored?.frames[1]?.originalImage?.text()).toBe('whole shown');
  expect(stored?.frames[0]).toEqual({ sourceImage: expect.any(Blob), annotations: [] });

  // Nor does the database keep its pictures, and an undo still brings them back.
  await sweepMedia();
  // What remains is `shown` and `whole shown`. Each rendered frame is the same Blob as its source
  // and is therefore stored once.
  expect(await mediaCount()).toBe(2);
  // The Blobs of `secret` are still in memory, but their keys were swept. Unless those keys are
  // forgotten, the save would take the pictures as stored and write references to nothing.
  await addOrUpdateGuide(guide);
  expect(await contentsOf(await getGuideById(guide.id))).toContain('secret');
});

test('a guide in memory survives its removal from the disk', async () => {
  const videoFiles = [new File(['video'], 'a.webm')];
  await addOrUpdateGuide(
    illustratedGuide({ renderedFrames: [samplePicture('picture')], videoFiles }),
  );
  const guide = await getGuideById('guide_1');
  if (!guide) throw new Error('The guide was not saved');
  await deleteGuide(guide.id);
  await sweepMedia();
  expect(await mediaCount()).toBe(0);
  // A Blob read from IndexedDB stays readable after its record is deleted, so this guide can be
  // written again in full. That requires its old keys to count as removed.
  await addOrUpdateGuide(guide);
  expect(await contentsOf(await getGuideById(guide.id))).toEqual(['picture', 'picture', 'video']);
});

test('a recorded video stays in its file, until no recording and no guide has it', async () => {
  const { id, file } = await recordVideo();
  // No guide has the video yet; at this point the recording alone protects it from the sweep.
  await sweepMedia();
  await addOrUpdateGuide(illustratedGuide({ videoFiles: [file] }));
  expect(await isRecordingStored(id)).toBe(true);
  // From here on, the guide is all that keeps the video file.
  await releaseRecording(id);
  await Promise.all([sweepMedia(), removePrivateFiles()]);
  // The video is referenced by the id of its recording and never copied into the media database,
  // so the count stays at 0.
  expect(await mediaCount()).toBe(0);
  const guide = await getGuideById('guide_1');
  // The pattern matches the end only, because `recordVideo` puts four bytes before the text.
  expect(await contentsOf(guide)).toEqual([expect.stringMatching('video$')]);
  expect(guide?.videoFiles).toMatchObject([{ name: file.name, type: 'video/webm' }]);

  await deleteGuide('guide_1');
  await sweepMedia();
  expect(await recordingsWithVideo()).toEqual([]);
});

test('a damaged guide is no obstacle to finding out whether a recording has its guide', async () => {
  // In key order `a` comes before `b`, so a scan by key meets the damaged record before the good
  // one.
  const damaged = { id: 'a', userId: 'anna', createdAt: '', steps: 7, frames: 7 };
  // @ts-expect-error Earlier versions imported members of any type.
  await writeGuide(damaged);
  expect(await isRecordingStored('1')).toBe(false);
  // The step id carries the recording's id, `1`, which is how the guide is recognised as belonging
  // to that recording.
  const steps = [{ id: 'step_click_1_0', title: '', description: '' }];
  await addOrUpdateGuide(illustratedGuide({ id: 'b', steps }));
  expect(await isRecordingStored('1')).toBe(true);
});

test('a video of a discarded recording is reported as missing', async () => {
  const { id, file } = await recordVideo();
  await removeRecording(id);
  const { missing } = await addOrUpdateGuide(illustratedGuide({ videoFiles: [file] }));
  expect(missing).toEqual([file.name]);
  expect((await getGuideById('guide_1'))?.videoFiles).toEqual([]);
});

test('pictures in memory survive a sweep that cannot remove a video', async () => {
  const [locked, free] = [await recordVideo(), await recordVideo()];
  const renderedFrames = [samplePicture('picture')];
  const videoFiles = [locked.file, free.file];
  const { guide } = await addOrUpdateGuide(illustratedGuide({ renderedFrames, videoFiles }));
  for (const { id } of [locked, free]) await releaseRecording(id);
  // An open writable stream locks the file, so the sweep cannot remove this video while it can
  // remove the other one.
  const stream = await (await createVideoFile(locked.id)).createWritable();
  await deleteGuide(guide.id);
  await sweepMedia();
  expect(await recordingsWithVideo()).toEqual([locked.id]);
  await stream.abort();
  // The sweep has deleted the picture although one video resisted. Its key must be forgotten all
  // the same, or this save would skip writing it. The videos are left out, as one of their files
  // is gone.
  await addOrUpdateGuide({ ...guide, videoFiles: [] });
  expect(await contentsOf(await getGuideById(guide.id))).toEqual(['picture', 'picture']);
});

test('a guide that is saved during a sweep keeps media that no other guide references', async () => {
  await addOrUpdateGuide(illustratedGuide({ renderedFrames: [samplePicture('picture')] }));
  const guide = await getGuideById('guide_1');
  if (!guide) throw new Error('The guide was not saved');
  // Each round lets the sweep get a little further before the save begins: round 0 saves at once,
  // round 11 after eleven database reads. In none of them may the sweep delete a picture that the
  // save has just taken as stored.
  for (let moment = 0; moment < 12; moment++) {
    await deleteGuide(guide.id);
    const sweep = sweepMedia();
    for (let i = 0; i < moment; i++) await mediaCount();
    await addOrUpdateGuide(guide);
    await sweep;
    expect(await contentsOf(await getGuideById(guide.id))).toEqual(['picture', 'picture']);
  }
});

test('the media of deleted guides is swept automatically', async () => {
  await addOrUpdateGuide(illustratedGuide({ renderedFrames: [samplePicture('picture')] }));
  await deleteGuide('guide_1');
  // Nothing here calls `sweepMedia`; the deletion itself has to lead to a sweep, at some later
  // time, hence the poll.
  await expect.poll(mediaCount).toBe(0);
});

test('operations on one guide run in call order', async () => {
  const guide = illustratedGuide({ renderedFrames: [samplePicture('large')] });
  // All calls start without waiting for one another, so only the store's queue can put them in
  // order. The folder deletion concerns every guide and still has to take its turn between the
  // last save and the last read.
  const calls = [
    addOrUpdateGuide(guide),
    getGuideById(guide.id),
    changeStoredGuide(guide.id, (stored) => ({ ...stored, tags: [...stored.tags, 'a'] })),
    changeStoredGuide(guide.id, (stored) => ({ ...stored, tags: [...stored.tags, 'b'] })),
    getGuideById(guide.id),
    deleteGuide(guide.id),
    getGuideById(guide.id),
    changeStoredGuide(guide.id, (stored) => stored),
    addOrUpdateGuide({ ...guide, folderId: 'folder_1' }),
    deleteFolderAndReassignGuides('folder_1'),
    getGuideById(guide.id),
  ];
  // The first read sees no tags and the second sees both, so neither change overwrote the other.
  // After the deletion, a read and a change yield null, and the change does not bring the guide
  // back. The save after them does, and the folder deletion then clears its `folderId`.
  expect(await Promise.all(calls)).toMatchObject([
    {},
    { tags: [] },
    {},
    {},
    { tags: ['a', 'b'] },
    undefined,
    null,
    null,
    {},
    undefined,
    { folderId: null },
  ]);
});

describe('legacy records', () => {
  const bytes = [...new TextEncoder().encode('video')];
  // The current picture fields are taken out, so that each case supplies its old form alone.
  const { frames: _frames, renderedFrames: _rendered, ...details } = illustratedGuide();

  // Each case gives old fields and the contents expected from them. A bare frame serves as source
  // and as rendered picture, so two of them give four contents.
  test.each([
    ['bare frames', { frames: [pixel, other] }, [pixel, other, pixel, other]],
    [
      'pictures as texts',
      { frames: [{ sourceImage: pixel }], renderedFrames: [other] },
      [pixel, other],
    ],
    ['a list of byte values', { _serializedVideoFiles: [{ bufferData: bytes }] }, ['video']],
    ['a single video', { videoFile: new File(['video'], 'one.webm') }, ['video']],
    [
      'a single video beside an empty list',
      { videoFiles: [], videoFile: new File(['video'], 'one.webm') },
      ['video'],
    ],
    ['missing pictures', { frames: [{ sourceImage: null }], renderedFrames: [null] }, ['', '']],
    ['no lists', { steps: null, tags: undefined, history: undefined }, []],
  ])('%s', async (_, old, expected) => {
    // A frame that no step shows would lose its pictures when the record is rewritten, so there is
    // a step for each expected item. `old` is spread last below, which lets the case without lists
    // replace these steps by null.
    const steps = expected.map((_text, frameIndex) => ({ id: `step_${frameIndex}`, frameIndex }));
    await putRecord({ ...details, steps, ...old });
    const texts = await Promise.all(expected.map(async (t) => (await fetch(toUrl(t))).text()));
    expect(await contentsOf(await getGuideById(details.id))).toEqual(texts);
    // Any change rewrites the whole record in the current form. The quotes in the pattern make it
    // match the old member `videoFile` but not `videoFiles`.
    await changeStoredGuide(details.id, (guide) => ({ ...guide, isFavorite: true }));
    expect(JSON.stringify(await getRecord(details.id))).not.toMatch(
      /base64|bufferData|"videoFile"/,
    );
    // The second read goes through media keys instead of inline data and has to give the same
    // bytes.
    expect(await contentsOf(await getGuideById(details.id))).toEqual(texts);
  });

  test('are listed one by one, because their inline videos can exhaust memory', async () => {
    for (const id of ['a', 'b', 'c'])
      await putRecord({ ...details, id, videoFile: { bufferData: bytes } });
    let [reading, most] = [0, 0];
    // The original is taken before the spy replaces it; calling `get` through the prototype inside
    // the mock would recurse.
    const { get } = IDBObjectStore.prototype;
    const watch = vi.spyOn(IDBObjectStore.prototype, 'get').mockImplementation(function (
      this: IDBObjectStore,
      key,
    ) {
      const request = get.call(this, key);
      // `reading` goes up with each request and down on its success, so `most` is the largest
      // number of records being read at once. Three guides read together would give 3; one after
      // another they give 1.
      most = Math.max(most, ++reading);
      request.addEventListener('success', () => reading--);
      return request;
    });
    expect(await getGuidesForUser('anna')).toHaveLength(3);
    watch.mockRestore();
    expect(most).toBeLessThan(2);
  });

  test('a video that cannot be read keeps its index and its stored form', async () => {
    // One video has data of the wrong type and the other names a key that is not in the database.
    // Both are kept as `{ stored }` in memory and written back as they were.
    const broken = { bufferData: 'not bytes', name: 'b.webm' };
    const gone = { media: 'gone', name: 'c.webm', type: 'video/webm' };
    const videos = [{ bufferData: bytes, name: 'a.webm' }, broken, gone];
    await putRecord({ ...details, _serializedVideoFiles: videos });
    await changeStoredGuide(details.id, (guide) => ({ ...guide, title: 'New' }));
    // The first video is converted, and the other two stay behind it at index 1 and 2. Names and
    // notes of videos go by index, so leaving one out here would shift them.
    expect(await getRecord(details.id)).toMatchObject({
      title: 'New',
      _serializedVideoFiles: [{ name: 'a.webm' }, broken, gone],
    });
  });
});

test('a chosen video that has changed is dropped with its metadata, and reported', async () => {
  const lost = await changedFile('lost.webm');
  const kept = new File(['kept'], 'kept.webm');
  const guide = illustratedGuide({
    videoFiles: [lost, kept],
    videoNames: ['Lost', 'Kept'],
    videoNotes: ['lost'],
  });
  const saved = await addOrUpdateGuide(guide);
  expect(saved.missing).toEqual(['lost.webm']);
  const found = await getGuideById(guide.id);
  // The entry at index 0 goes from each list. `videoNotes` had no entry for the second video and
  // ends up empty.
  expect(found).toMatchObject({ videoNames: ['Kept'], videoNotes: [] });
  expect(await contentsOf(found)).toEqual(['kept']);
});

test('a chosen picture is replaced by a copy that outlives the file', async () => {
  const file = await pickedFile('picture.png', 'picture');
  const { guide } = await addOrUpdateGuide(
    illustratedGuide({ frames: [sampleFrame(file)], renderedFrames: [file] }),
  );
  // Overwriting the file makes the picked File unreadable, so the text below can only come from
  // the copy in the returned guide.
  await pickedFile('picture.png', 'something else');
  expect(await guide.renderedFrames[0]?.text()).toBe('picture');
  // One file used in two places becomes one copy, so the two places still share a Blob.
  expect(guide.frames[0]?.sourceImage).toBe(guide.renderedFrames[0]);
});

test('a video with a damaged end is left out, and the rest is saved', async () => {
  const damaged = new File(['damaged'], 'damaged.webm', { type: 'video/webm' });
  // The reading has to fail partway: the first byte is queued at the start, and `pull` runs once
  // that chunk has been taken. It then waits for a database round trip before it raises the error.
  damaged.stream = () =>
    new ReadableStream({
      start: (stream) => stream.enqueue(new Uint8Array(1)),
      pull: async (stream) => {
        await mediaCount();
        stream.error(new DOMException('', 'NotReadableError'));
      },
    });
  const mend = failWrite(2);
  const videoFiles = [damaged, new File(['kept'], 'kept.webm')];
  const { missing } = await addOrUpdateGuide(illustratedGuide({ videoFiles }));
  mend();
  expect(missing).toEqual(['damaged.webm']);
  expect(await contentsOf(await getGuideById('guide_1'))).toEqual(['kept']);
});

test('a picture made of a file that has changed is reported', async () => {
  // The first picture is a plain Blob around a changed file. It looks intact, with a size, until
  // its bytes are read.
  const renderedFrames = [new Blob([await changedFile('lost.png')]), samplePicture('kept')];
  const { missing } = await addOrUpdateGuide(illustratedGuide({ renderedFrames }));
  // A plain Blob has no file name to compare with, so the test checks just that one item is
  // reported.
  expect(missing).toHaveLength(1);
  // The lost picture leaves an empty one in its place, which keeps `kept` at index 1.
  expect(await contentsOf(await getGuideById('guide_1'))).toEqual(['', 'kept', '', 'kept']);
});

test('a video truncated on disk does not count as saved', async () => {
  const { put } = IDBObjectStore.prototype;
  const cut = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (
    this: IDBObjectStore,
    value: unknown,
    key,
  ) {
    // Stores `ideo` instead of `video` while the request still succeeds, so the loss shows only if
    // the stored Blob is compared with the original. Records are no Blobs and pass unchanged.
    return put.call(this, value instanceof Blob ? value.slice(1) : value, key);
  });
  const guide = illustratedGuide({ videoFiles: [new File(['video'], 'a.webm')] });
  await expect(addOrUpdateGuide(guide)).rejects.toThrow('Error saving guide to the database.');
  cut.mockRestore();
  // The same File is saved again. Had the failed attempt left a cached key for it, the video would
  // not be written a second time.
  await addOrUpdateGuide(guide);
  expect(await contentsOf(await getGuideById(guide.id))).toEqual(['video']);
});

test('a write that fails is reported and leaves everything as it was', async () => {
  const before = illustratedGuide({
    folderId: 'folder_1',
    renderedFrames: [samplePicture('before')],
  });
  const after = { ...before, title: 'After', renderedFrames: [samplePicture('after')] };
  await addOrUpdateGuide(before);
  // The save fails once at its first write and once at its second. Either way the old title must
  // still go with the old picture, with no mixture of the two versions.
  for (const write of [1, 2]) {
    const mend = failWrite(write);
    await expect(addOrUpdateGuide(after)).rejects.toThrow('Error saving guide to the database.');
    mend();
    const found = await getGuideById(before.id);
    expect([found?.title, ...(await contentsOf(found))]).toEqual([
      before.title,
      'before',
      'before',
    ]);
  }
  const mend = failWrite(1);
  await expect(createFolder('Work', 'anna', '#fff')).rejects.toThrow(
    'Error creating folder in the database.',
  );
  mend();
  // The same Blob that failed twice is now written, which shows that no key was kept from those
  // attempts.
  await addOrUpdateGuide(after);
  expect(await contentsOf(await getGuideById(before.id))).toEqual(['after', 'after']);
});

describe('the list', () => {
  test('is newest first, by id when equally new, with the trash and without other accounts', async () => {
    const at = (day: number) => `2026-02-0${day}T00:00:00.000Z`;
    const guides = [
      { id: 'c', modifiedAt: at(1) },
      { id: 'b', modifiedAt: at(1), deletedAt: at(5) },
      { id: 'a', createdAt: at(2) },
      { id: 'd', modifiedAt: at(3), createdAt: at(1) },
      { id: 'e', userId: 'ben' },
    ];
    await Promise.all(guides.map((changes) => addOrUpdateGuide(illustratedGuide(changes))));
    const list = await getGuidesForUser('anna');
    // The date is `modifiedAt`, or `createdAt` without one: `d` has day 3 despite its creation on
    // day 1, and `a` has day 2. `b` and `c` share day 1 and go by id; the deletion of `b` on day 5
    // does not move it up. `e` belongs to ben.
    expect(list.map((item) => item.id)).toEqual(['d', 'a', 'b', 'c']);
    expect(await getGuidesForUser('nobody')).toEqual([]);
  });

  test('uses the first available picture as the thumbnail', async () => {
    const step = { id: 'step_1', title: '', description: '' };
    const [source, rendered, none] = [
      samplePicture('source'),
      samplePicture('rendered'),
      new Blob(),
    ];
    // A rendered picture wins over a source, even when the first rendered one is empty. Next come
    // the sources, then the YouTube picture of the first step that has a video, and finally
    // nothing.
    const cases: [Partial<Guide>, string][] = [
      [{ frames: [sampleFrame(source)], renderedFrames: [none, rendered] }, 'rendered'],
      [{ frames: [sampleFrame(none), sampleFrame(source)], renderedFrames: [none] }, 'source'],
      [
        { steps: [step, { ...step, youtubeVideoId: 'abcdefghijk' }] },
        '/vi/abcdefghijk/hqdefault.jpg',
      ],
      [{}, ''],
    ];
    for (const [changes, expected] of cases) {
      await addOrUpdateGuide(illustratedGuide(changes));
      const [item] = await getGuidesForUser('anna');
      const { thumbnail = '' } = item ?? {};
      // A thumbnail is either a reference to stored media, which has to be loaded, or a text such
      // as a URL, which is compared directly.
      const isStored = typeof thumbnail === 'object' && 'media' in thumbnail;
      const shown = isStored ? await (await getStoredPicture(thumbnail))?.text() : thumbnail;
      expect(shown ?? '').toContain(expected);
      // Items of the list must stay light, so the frames do not come along.
      expect(item).not.toHaveProperty('frames');
    }
  });
});

describe('folders', () => {
  test('are listed newest first, updated, and deleted without deleting their guides', async () => {
    await Promise.all(['Old', 'New'].map((name) => createFolder(name, 'anna', '#fff')));
    // Both folders are made at once, so the test takes their order from the list and does not
    // assume which name comes first.
    const [newer, older] = await getFoldersForUser('anna');
    if (!newer || !older) throw new Error('Two folders made at once are not both there');
    await updateFolder(older.id, 'Older', '#000');
    const places = { a: older.id, trashed: older.id, b: newer.id };
    for (const [id, folderId] of Object.entries(places))
      await addOrUpdateGuide(
        illustratedGuide({ id, folderId, deletedAt: '2026-03-01T00:00:00.000Z' }),
      );
    await deleteFolderAndReassignGuides(older.id);
    expect(await getFoldersForUser('anna')).toEqual([newer]);
    // The guides are equally new and therefore listed by id: `a`, `b`, `trashed`. The first and
    // the last were in the deleted folder and now have none; all three are in the trash, which
    // must not exempt them.
    expect((await getGuidesForUser('anna')).map((guide) => guide.folderId)).toEqual([
      null,
      newer.id,
      null,
    ]);
    await expect(updateFolder(older.id, 'Gone', '#000')).rejects.toThrow(
      'Folder not found to update.',
    );
  });

  test('are deleted with the rest of their account, leaving other accounts intact', async () => {
    for (const userId of ['anna', 'ben']) {
      await createFolder('Work', userId, '#fff');
      const renderedFrames = [samplePicture(userId)];
      await addOrUpdateGuide(illustratedGuide({ id: userId, userId, renderedFrames }));
    }
    await deleteAllDataForUser('anna');
    // Only ben's picture is left. No sweep is called, so deleting an account has to remove its
    // media by the time it resolves.
    expect(await mediaCount()).toBe(1);
    const left = await Promise.all(
      ['anna', 'ben'].flatMap((user) => [getGuidesForUser(user), getFoldersForUser(user)]),
    );
    // The order is anna's guides, anna's folders, ben's guides, ben's folders.
    expect(left.map((list) => list.length)).toEqual([0, 0, 1, 1]);
  });
});

/**
 * Makes an expected text fetchable, so that both kinds are compared as decoded text: `video`
 * becomes `data:,video`, and an empty text becomes `data:,`, which reads as empty.
 */
function toUrl(text: string): string {
  return text.startsWith('data:') ? text : `data:,${text}`;
}

/** Stores a recording without pictures. */
async function recordVideo(): Promise<{ readonly id: string; readonly file: File }> {
  const options = { userId: 'anna', language: 'en', noAiDescriptions: true, withAudio: false };
  // The id of a cluster, without which a video has no picture.
  const video = new Blob([new Uint8Array([0x1f, 0x43, 0xb6, 0x75]), 'video']);
  const id = await storeRecording({ ...options, autoFocus: false }, [], video);
  // Tests need the File that the recording itself hands out, not `video`, because the store has to
  // recognise it as already on disk.
  const file = (await openRecording(id))?.result.file;
  if (!file) throw new Error('The recording has no video');
  return { id, file };
}

async function putRecord(record: object): Promise<void> {
  // Writes past the store, so that old forms reach the disk unconverted. The version has to equal
  // that of the existing database: a lower one is rejected, and a higher one would start an
  // upgrade.
  const db = await openDB('veldo', 2);
  await db.put('guides', record);
  // A connection left open could block a later upgrade or deletion of the database.
  db.close();
}

async function getRecord(id: string): Promise<unknown> {
  const db = await openDB('veldo', 2);
  const record: unknown = await db.get('guides', id);
  db.close();
  return record;
}

async function mediaCount(): Promise<number> {
  const db = await openDB('veldo-media', 1);
  // Counts across all accounts. Recorded videos lie in files of their own and are not included.
  const count = await db.count('media');
  db.close();
  return count;
}

/** Returns a picked file that another program has since modified. */
async function changedFile(name: string): Promise<File> {
  const file = await pickedFile(name, 'first');
  // A File stands for the state of the file when it was picked, so after this second write its
  // bytes can no longer be read.
  await pickedFile(name, 'something else');
  return file;
}

/** Writes a file to disk, and returns it as a file chooser would. */
async function pickedFile(name: string, content: string): Promise<File> {
  const folder = await navigator.storage.getDirectory();
  const handle = await folder.getFileHandle(name, { create: true });
  const stream = await handle.createWritable();
  await stream.write(content);
  // What was written reaches the file only on closing, so `getFile` has to come after it.
  await stream.close();
  return handle.getFile();
}
