/*
 * Tests the way of guides into files and back: the JSON reader alone, then files with a single
 * guide, backups and the legacy line format. Apart from the reader, the tests build a file from
 * guides or from literal text, import it for an account and compare what the store holds
 * afterwards, or what the import returns or throws. They share one database with the accounts anna
 * and ben, which is emptied before each test, so counts and orders can be exact.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { readUserDocument } from '#model/account/user';
import type { Guide } from '#model/guide/guide';
import { sampleFrame, illustratedGuide, samplePicture } from '#model/guide/testing/sample-guide';
import document from '#model/guide/testing/word-processor.rtf?raw';
import { startTestJob } from '#page/hub/testing/jobs';
import { rasterizeSvg } from '#page/drawing/decode';
import { writeGuide } from '#page/outside/guide-database';
import {
  addOrUpdateGuide,
  createFolder,
  deleteAllDataForUser,
  getFoldersForUser,
  getGuideById,
  getGuidesForUser,
} from '../store';
import { contentsOf } from '../testing/contents';
import { failWrite } from '../testing/fail-write';
import { writeBackupFile } from '../testing/backup-file';
import { writeBackup } from './backup';
import { guideFile } from './guide-file';
import { importData } from './import';
import { JsonReader } from './json-reader';

// With `spy`, the module keeps its real behaviour until a test replaces a function, as the SVG
// test does with `rasterizeSvg`.
vi.mock('#page/drawing/decode', { spy: true });

/**
 * Ignores progress and supplies no user details, so text that falls through to the legacy format
 * is rejected instead of being converted.
 */
const importFile = (file: File, userId = 'anna') =>
  importData(
    userId,
    file,
    () => {},
    async () => undefined,
  );
const named = (text: BlobPart, name = 'a.veld') => new File([text], name);

beforeEach(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await Promise.all(['anna', 'ben'].map(deleteAllDataForUser));
});

test('pictures are extracted from JSON regardless of chunk boundaries', async () => {
  // The base64 text has `/`, `+` and `=`, which JSON may also spell as escapes. It decodes to the
  // bytes 255 and 239.
  const picture = 'data:image/png;base64,/+8=';
  // The title only looks like JSON with pictures in it and must come back as plain text. The
  // second rendered frame has a picture's prefix but invalid base64.
  const value = {
    title: `src":"${picture}, "src": "${picture}" ["${picture}", é 🙂 \\`,
    renderedFrames: [picture, 'data:image/png;base64,?', picture],
    frames: [{ sourceImage: picture, annotations: [{ src: picture }] }],
  };
  // The same value in three spellings: compact, indented with escaped slashes, and with Unicode
  // escapes inside the base64 text.
  for (const text of [
    JSON.stringify(value),
    JSON.stringify(value, null, 2).replaceAll('/', '\\/'),
    JSON.stringify(value).replaceAll('+', '\\u002b').replaceAll('8=', '8\\u003D'),
  ])
    for (const size of [1, 7, 1000]) {
      // Size 1 puts a boundary between any two code units, so also inside escapes, inside the data
      // URL prefix and between the halves of the emoji.
      const reader = new JsonReader();
      for (let at = 0; at < text.length; at += size) reader.push(text.slice(at, at + size));
      const read = reader.end();
      // The reader replaces a picture by a key of 37 characters that ends in a digit. Putting the
      // pictures back for their keys must give the original value. An entry that is no Blob stands
      // for the picture that could not be decoded.
      const put = JSON.stringify(read.value).replaceAll(/"[^"]{36}\d"/g, (key) => {
        const found = read.media.get(JSON.parse(key));
        return JSON.stringify(found instanceof Blob ? picture : 'data:image/png;base64,?');
      });
      expect(JSON.parse(put)).toEqual(value);
      const [first] = read.media.values();
      expect(first instanceof Blob && [...new Uint8Array(await first.arrayBuffer())]).toEqual([
        255, 239,
      ]);
    }
});

describe('a single guide', () => {
  const guide = illustratedGuide({
    title: 'Guía 1/2',
    frames: [sampleFrame(samplePicture('source'))],
    renderedFrames: [samplePicture('rendered')],
    videoFiles: [new File(['video'], 'a.webm')],
    videoNames: ['Recording'],
    driveFileId: 'drive',
    folderId: 'folder_1',
    deletedAt: '2026-01-01T00:00:00.000Z',
  });

  test('is imported as a new copy each time', async () => {
    const { blob, fileName } = await guideFile(guide);
    // Each character other than an ASCII letter or digit becomes one underscore, here the accented
    // letter, the space and the slash.
    expect(fileName).toBe('Gu_a_1_2.veld');
    expect(await blob.text()).toMatch(/^{\n {2}"guides": \[\n {4}{\n {6}"id": "guide_1"/);
    const results = [await importFile(named(blob)), await importFile(named(blob))];
    expect(results.map((result) => result.isBackup)).toEqual([false, false]);
    const copies = await getGuidesForUser('anna');
    expect(copies).toHaveLength(2);
    const found = await getGuideById(copies[0]?.id ?? '');
    // The name "Recording" is in the file, but its video is not. The import cuts the lists that
    // belong to videos down to the videos it has, so no name is left over.
    expect(found).toMatchObject({
      title: guide.title,
      folderId: 'folder_1',
      deletedAt: guide.deletedAt,
      videoNames: [],
    });
    expect(found).not.toHaveProperty('driveFileId');
    expect(await contentsOf(found)).toEqual(['source', 'rendered']);
  });

  test('leaves out the pictures of deleted steps, which an open guide still has', async () => {
    const opened = illustratedGuide({
      frames: ['source', 'hidden source'].map((text) => sampleFrame(samplePicture(text))),
      renderedFrames: ['rendered', 'hidden'].map((text) => samplePicture(text)),
    });
    // Only the first step remains, while both frames are still in the guide, as after deleting a
    // step in an open guide.
    const { blob } = await guideFile({ ...opened, steps: opened.steps.slice(0, 1) });
    await importFile(named(blob));
    const [copy] = await getGuidesForUser('anna');
    // This covers both hidden pictures: "hidden" has six bytes, a multiple of three, so its base64
    // text is also the start of that of "hidden source".
    expect(await blob.text()).not.toContain(btoa('hidden'));
    // A hidden picture leaves an empty entry instead of being removed, because steps refer to
    // frames by index.
    expect(await contentsOf(await getGuideById(copy?.id ?? ''))).toEqual([
      'source',
      '',
      'rendered',
      '',
    ]);
  });

  test('has its SVG pictures drawn before it is stored: one that freezes the page never gets there', async () => {
    const svg = new Blob(['<svg xmlns="http://www.w3.org/2000/svg"/>'], { type: 'image/svg+xml' });
    const storedBefore: number[] = [];
    vi.mocked(rasterizeSvg).mockImplementation(async (picture) => {
      storedBefore.push((await getGuidesForUser('anna')).length);
      return picture;
    });
    const drawn = illustratedGuide({
      frames: [sampleFrame(svg)],
      renderedFrames: [samplePicture('png')],
    });
    await importFile(named((await guideFile(drawn)).blob));
    await addOrUpdateGuide(drawn);
    await importFile((await writeBackupFile('anna')).file);
    // The first import draws while nothing is stored. It stores one copy and `addOrUpdateGuide`
    // adds the original, so the backup holds two guides: the first is drawn when two are stored,
    // the second when its predecessor has made it three.
    expect(storedBefore).toEqual([0, 2, 3]);
  });

  // The last row is no JSON at all and so reaches the legacy import, which fails for lack of user
  // details. The others fail on their content, and in no case may anything be stored.
  test.each([
    ['', 'File is empty.'],
    ['{}', 'Invalid JSON structure in .veld file.'],
    ['{"guides":[],"folders":[]}', 'Invalid JSON structure in .veld file.'],
    ['{"guides":[7]}', 'Invalid JSON structure in .veld file.'],
    ['{"id":"a","steps":[null]}', 'Invalid JSON structure in .veld file.'],
    ['{"id":"a","steps":[],"title":7}', 'Invalid JSON structure in .veld file.'],
    [
      '{"id":"a","steps":[],"videoFile":{"base64":"data:video/webm;base64,?"}}',
      /character|base64/i,
    ],
    ['no JSON', 'Could not retrieve user details for legacy import.'],
  ])('%s is rejected', async (text, message) => {
    await expect(importFile(named(text))).rejects.toThrow(message);
    expect(await getGuidesForUser('anna')).toEqual([]);
  });
});

describe('a backup', () => {
  // The title repeats the id, because an import replaces ids and the copies can then be found only
  // by title.
  const embeds = (id: string, ...targets: string[]): Guide =>
    illustratedGuide({
      id,
      title: id,
      steps: targets.map((embeddedGuideId, i) => ({
        id: `step_${i}`,
        title: '',
        description: '',
        stepType: 'embedded_guide',
        embeddedGuideId,
      })),
    });

  test('has the blur that is on its way to a guide when it is written', async () => {
    const frames = [sampleFrame(samplePicture('source'))];
    const guide = illustratedGuide({ frames, renderedFrames: [samplePicture('readable')] });
    await addOrUpdateGuide(guide);
    const blurring = startTestJob('Blur', { hidesInGuide: guide.id });
    const written: unknown[] = [];
    const write = async (part: unknown) => void written.push(part);
    const writing = writeBackup('anna', { write, size: () => 0, cut: vi.fn() });
    // The first piece is the header, which is written before any guide is read. The guide itself
    // has to wait for the blur job, so the picture stored next is the one that must reach the
    // file.
    await expect.poll(() => written).toHaveLength(1);
    await addOrUpdateGuide({ ...guide, renderedFrames: [samplePicture('blurred')] });
    await blurring.finish();
    await writing;
    expect(written.join('')).toContain(btoa('blurred'));
  });

  test('restores guides with their videos, folders and links', async () => {
    await createFolder('Work', 'anna', '#fff');
    const [folder] = await getFoldersForUser('anna');
    // The comma in this type is also the character that ends the header of a data URL. The type
    // has to survive through the `type` member that is written beside the base64 text.
    const codecs = 'video/webm;codecs=vp8,opus';
    const videoFiles = [new File(['one'], 'a.webm', { type: codecs }), new File(['two'], 'b.mp4')];
    // The two guides embed each other, so whichever is imported first links to an id that is not
    // there yet. "elsewhere" is not in the backup at all, and its link must keep the old id.
    const first = { ...embeds('first', 'second', 'elsewhere'), folderId: folder?.id, videoFiles };
    await addOrUpdateGuide(first);
    await addOrUpdateGuide(embeds('second', 'first'));
    const { file, incomplete } = await writeBackupFile('anna');
    expect(incomplete).toEqual([]);

    // Anna's folder still exists, so Ben's copy needs a new id.
    const progress: number[] = [];
    // Progress is reported once before the first guide and once after each, which gives 0, 1, 2
    // for two guides.
    const report = ({ imported }: { imported: number }) => progress.push(imported);
    const result = await importData('ben', file, report, async () => undefined);
    expect([result, progress]).toEqual([
      { importedGuides: [], isBackup: true, failed: 0 },
      [0, 1, 2],
    ]);
    const [bens] = await getFoldersForUser('ben');
    expect(await getFoldersForUser('anna')).toEqual([folder]);
    const list = await getGuidesForUser('ben');
    const byTitle = new Map(list.map((guide) => [guide.title, guide]));
    const links = list.map((guide) => guide.steps.map((step) => step.embeddedGuideId));
    expect(links).toContainEqual([byTitle.get('second')?.id, 'elsewhere']);
    expect(links).toContainEqual([byTitle.get('first')?.id]);
    const found = await getGuideById(byTitle.get('first')?.id ?? '');
    // The folder's id changed on import, so the guide must point to Ben's new folder and not to
    // Anna's.
    expect(found?.folderId).toBe(bens?.id);
    expect(found?.videoFiles).toMatchObject([{ name: 'a.webm', type: codecs }, { name: 'b.mp4' }]);
    expect(await contentsOf(found)).toEqual(['one', 'two']);
  });

  test('skips only the unreadable video and reports its guide', async () => {
    await addOrUpdateGuide(illustratedGuide({ title: 'Whole', id: 'guide_2' }));
    const videoFiles = [new File(['lost'], 'a.webm'), new File(['kept'], 'b.webm')];
    await addOrUpdateGuide(
      illustratedGuide({ title: 'Part', videoFiles, videoNames: ['Lost', 'Kept'] }),
    );
    // Kept from before the spy is installed, so that the other Blobs can still be read through the
    // real method.
    const { stream } = Blob.prototype;
    const failing = vi.spyOn(Blob.prototype, 'stream').mockImplementation(function (this: Blob) {
      if (!(this instanceof File) || this.name !== 'a.webm') return stream.call(this);
      // The error comes only when the stream is read, after part of the guide's line may have been
      // written. `writeBackup` then cuts that line off and writes it again without this video.
      return new ReadableStream({
        pull: (controller) => controller.error(new DOMException('', 'NotReadableError')),
      });
    });
    const { file, incomplete } = await writeBackupFile('anna');
    failing.mockRestore();
    expect(incomplete).toEqual(['Part']);
    const lines = (await file.text())
      .trim()
      .split('\n')
      .map((line) => JSON.parse(line));
    // Names belong to videos by index, so "Lost" has to go together with its video, or "b.webm"
    // would be listed under the wrong name.
    expect(lines).toMatchObject([
      { guideCount: 2, folders: [] },
      { title: 'Part', videoNames: ['Kept'], videoFiles: [{ name: 'b.webm' }] },
      { title: 'Whole' },
    ]);
  });

  test('reports a guide whose picture is missing from the database', async () => {
    const steps = [{ id: 'step_1', frameIndex: 0 }];
    const record = { id: 'guide_1', userId: 'anna', createdAt: '', title: 'Lost', steps };
    // Written straight to the database, since the reference has to point to a picture that is not
    // there. In the next record the empty string means that there never was a picture, which is no
    // loss to report.
    await writeGuide({ ...record, renderedFrames: [{ media: 'gone' }] });
    await writeGuide({ ...record, id: 'guide_2', title: 'Never had one', renderedFrames: [''] });
    expect((await writeBackupFile('anna')).incomplete).toEqual(['Lost']);
  });

  const guide = JSON.stringify(illustratedGuide());
  const folder = JSON.stringify({ id: 'folder_1', name: 'Work', createdAt: '', color: '' });
  // The numbers are the guides stored and the failures counted. A guide that the header announces
  // but the file lacks is a failure: with `guideCount` 3 and one line, two failed. A damaged
  // header counts as one failure itself. `{"steps":[]}` is a guide because it has steps, while
  // `{}` and `{"a":1}` are none.
  test.each([
    [
      'a damaged line',
      `{"guideCount":3,"folders":[]}\r\n${guide}\r\n{"id":"a","title":"b\n${guide}\n`,
      2,
      1,
    ],
    ['a damaged header', `{"guideCount":3,"fol\n${guide}\n`, 1, 1],
    ['objects that are no guides', `{"guideCount":3}\n{}\n{"a":1}\n{"steps":[]}\n`, 1, 2],
    ['a missing end', `{"guideCount":3,"folders":[]}\n${guide}\n`, 1, 2],
    ['an empty account', '{"guideCount":0,"folders":[]}\n', 0, 0],
    ['folders alone', `{"guideCount":0,"folders":[${folder}]}\n`, 0, 0],
  ])('with %s imports what it can', async (_, text, guides, failed) => {
    expect(await importFile(named(text, 'a.veldb'))).toMatchObject({ isBackup: true, failed });
    expect(await getGuidesForUser('anna')).toHaveLength(guides);
  });

  // Unlike the empty account above, which announces no guides and is accepted, these files promise
  // something of which nothing can be read.
  test.each([
    ['\n', 'File is empty.'],
    ['{"guideCount":1,"folders":[]}\n{"id', 'Invalid JSON structure in .veld file.'],
    ['{"guideCount":2,"folders":[]}\n', 'Invalid JSON structure in .veld file.'],
    ['{"guideCount":0,"folders":[7]}\n', 'Invalid JSON structure in .veld file.'],
    ['{"name":"no backup"}', 'Invalid JSON structure in .veld file.'],
  ])('with nothing to import throws: %s', async (text, message) => {
    await expect(importFile(named(text, 'a.veldb'))).rejects.toThrow(message);
  });

  test('keeps the order of the library, where the latest work stands first', async () => {
    const titles = Array.from({ length: 20 }, (_, age) => `Work ${age}`);
    const lines = titles.map((title) => JSON.stringify(illustratedGuide({ title, id: title })));
    // Twenty small guides can be stored within one millisecond. Their order survives because
    // `guideCopies` dates each copy one millisecond before the previous one.
    await importFile(named(`{"guideCount":20,"folders":[]}\n${lines.join('\n')}\n`));
    expect((await getGuidesForUser('anna')).map(({ title }) => title)).toEqual(titles);
  });

  test('from an older version may have an empty string for an oversized video', async () => {
    // The empty string yields no File, so that video is dropped along with its name "Long". "QUJD"
    // is base64 for "ABC".
    const videoFiles = [{ base64: '' }, { base64: 'data:video/webm;base64,QUJD', name: 'b.webm' }];
    const old = JSON.stringify({
      ...illustratedGuide(),
      videoFiles,
      videoNames: ['Long', 'Short'],
    });
    await importFile(named(`{"guideCount":1,"folders":[]}\n${old}\n`));
    const [item] = await getGuidesForUser('anna');
    expect(item?.videoNames).toEqual(['Short']);
    expect(await contentsOf(await getGuideById(item?.id ?? ''))).toEqual(['ABC']);
  });

  test('is also detected by its first characters', async () => {
    // The file name gives no hint of a backup, and the byte order mark before the brace must not
    // hide the header.
    const text = `\ufeff{"guideCount":1,"folders":[]}\n${guide}\n`;
    expect(await importFile(named(text, 'a.json'))).toMatchObject({ isBackup: true, failed: 0 });
  });

  test('that cannot be stored fails', async () => {
    const mend = failWrite();
    const text = `{"guideCount":1,"folders":[]}\n${guide}\n`;
    // A failure of the database rejects the whole import, whereas a malformed guide is only
    // counted in `failed`.
    await expect(importFile(named(text))).rejects.toThrow('Error saving guide to the database.');
    mend();
  });

  test('in the older format imports all its guides', async () => {
    // Two guides share the id "second". The later one gets a fresh id instead of overwriting the
    // earlier, so two imports of three guides make six.
    const guides = [embeds('first', 'second'), embeds('second'), embeds('second')];
    const text = JSON.stringify({ guides, folders: [] });
    for (const name of ['a.veld', 'a.veldb'])
      expect(await importFile(named(text, name))).toMatchObject({
        isBackup: true,
        importedGuides: [],
      });
    expect(await getGuidesForUser('anna')).toHaveLength(6);
  });
});

describe('legacy line-based files', () => {
  const picture = btoa('picture');
  const settings = async () =>
    readUserDocument('anna', { email: 'anna@example.org' }, { now: new Date(), locale: 'en' });
  // Only the last extension is taken off for the title, which becomes "manual.old".
  const bringLines = (...lines: string[]) =>
    importData('anna', named(lines.join('\r\n'), 'manual.old.veld'), () => {}, settings);

  test('convert to a guide with a picture and a text per step', async () => {
    // A space after every ninth character checks that whitespace inside base64 is tolerated.
    // `document` is the imported RTF text here, not the page's DOM.
    const texts = ['{\\rtf1 One\\par Two}', document].map((rtf) =>
      btoa(rtf).replace(/.{9}/g, '$& '),
    );
    // Lines alternate between picture and text. The blank ones do not count, which leaves four
    // lines for two steps. The ids below end in the position of the picture among those four, 0
    // and 2.
    const { importedGuides } = await bringLines(
      picture,
      texts[0] ?? '',
      '',
      picture,
      texts[1] ?? '',
      ' ',
    );
    expect(importedGuides).toMatchObject([
      {
        title: 'manual.old',
        descriptionVisible: false,
        steps: [
          { id: expect.stringMatching(/_0$/), description: '<p>One</p><p>Two</p>', frameIndex: 0 },
          {
            id: expect.stringMatching(/_2$/),
            description: expect.stringContaining('<p>See the help page, ελληνικά 🙂.</p>'),
            frameIndex: 1,
          },
        ],
        history: [{ user: 'anna@example.org', action: 'created' }],
      },
    ]);
    // Each step's picture serves both as the source and as the rendered frame, so two steps give
    // four pictures.
    expect(await contentsOf(importedGuides[0] ?? null)).toEqual(Array(4).fill('picture'));
  });

  test('are rejected when corrupt', async () => {
    // Three lines cannot form pairs, and this is reported whether or not the second one is valid
    // base64.
    for (const text of [btoa('text'), 'a*'])
      await expect(bringLines(picture, text, picture)).rejects.toThrow('odd number of lines');
    // Four lines do form pairs. The text of step 1 is valid base64 without being RTF and passes,
    // so the error names step 2.
    await expect(bringLines(picture, btoa('text'), picture, 'a*')).rejects.toThrow(
      'Failed to decode RTF content at step 2. The data may be corrupt. Error: ',
    );
  });
});
