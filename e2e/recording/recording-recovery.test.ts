/*
 * Ends the program or one of its pages at awkward moments, and checks that a recording becomes
 * exactly one guide, or disappears when discarded. The tests begin with `startWithTwoSteps`, which
 * returns only when enough video is on disk to be worth recovering. After the interruption,
 * `acceptRecovered` takes up an offer where there is one. `guidesOf` and `guidesOnDisk` then wait
 * until no recording is left without a guide, and read the guides back from storage.
 */
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { Guide } from '#model/guide/guide';
import { unpack } from '#page/guides/testing/packed';
import type * as Recordings from '#page/outside/recordings/testing/store-recording';
import type { Program } from '../support/driver';
import { startSignedIn } from '../support/fixture';
import { injectModule } from '../support/inject-module';
import {
  clickAsPerson,
  pressFinish,
  saveVideo,
  startRecording,
  stepsOf,
  waitForSteps,
} from '../support/recorder';
import { libraryAccess } from '../support/signed-in';
import { waitForView } from '../support/views';

/** Ends a page's process, as a crash or a lack of memory does. */
async function crash(page: Page): Promise<void> {
  const session = await page.context().newCDPSession(page);
  // It gets no answer.
  session.send('Page.crash').catch(() => {});
  // The command above is not awaited, so this wait is set up before the event can arrive.
  await page.waitForEvent('crash');
}

/** The size of the video that is being recorded. */
function videoSize(page: Page): Promise<number> {
  return page.evaluate(async () => {
    const root = await navigator.storage.getDirectory();
    // Creates the folder if it is missing, so a page that has never recorded reports 0 instead of
    // failing.
    const folder = await root.getDirectoryHandle('recordings', { create: true });
    let size = 0;
    // Adds up the files of all recordings, not only the current one, which is why 0 later proves
    // that nothing was left behind.
    for await (const recording of folder.values())
      for await (const file of (recording as FileSystemDirectoryHandle).values())
        size += (await (file as FileSystemFileHandle).getFile()).size;
    return size;
  });
}

/** The ids of the recordings that have no guide yet. */
async function recordingsOnDisk(page: Page): Promise<string[]> {
  const { idsOfRecordings } = await injectModule<typeof Recordings>(
    page,
    'page/outside/recordings/testing/store-recording.ts',
  );
  return idsOfRecordings();
}

async function startWithTwoSteps() {
  const signedIn = await startSignedIn();
  const { program } = signedIn;
  const recorder = await startRecording(program, 'screen:');
  for (const x of [300, 600]) await clickAsPerson(program, { x, y: 300 });
  await waitForSteps(recorder, 2);
  // On a busy machine, the first frame takes seconds to encode.
  await expect.poll(() => videoSize(recorder)).toBeGreaterThan(1000);
  // The last second may be lost.
  await sleep(1000);
  return { ...signedIn, recorder };
}

/** Crashes the main page and reloads it, as its dialog offers. */
async function replaceMainPage(program: Program, page: Page): Promise<Page> {
  await crash(page);
  // The order counts: the dialog appears after the crash, and the new page can be reached only
  // once it has been reloaded and attached again. Callers must go on with the returned page, as
  // the old one is dead.
  await (await program.dialog()).answer('Reload');
  await program.reattach();
  const reloaded = await program.page('index.html');
  // Any of the three views will do, because the recording may still be running, be turning into a
  // guide, or have become one.
  await waitForView(reloaded, 'library', 'generating', 'viewer');
  return reloaded;
}

/** Makes the guide of a recording that was recovered, unless it is made without being asked for. */
async function acceptRecovered(program: Program, page: Page): Promise<void> {
  const offer = page.getByText('A recording was recovered');
  const editor = page.locator('[data-view="viewer"]');
  // Waits for whichever comes first, the offer or the finished guide. The count below does not
  // wait, so it is meaningful only after this.
  await offer.or(editor).first().waitFor();
  if (await editor.count()) return;
  await program.click(page.getByRole('button', { name: 'Notifications' }));
  await program.click(page.getByRole('button', { name: 'Retry' }));
}

/** Waits until the recording's guide is open, and describes the guides that there are. */
async function guidesOf(program: Program, page: Page): Promise<unknown> {
  await waitForView(page, 'viewer');
  return guidesOnDisk(program, page);
}

/** Waits until no recording is left without a guide, and describes the guides that there are. */
async function guidesOnDisk(program: Program, page: Page): Promise<unknown> {
  // Must come before the guides are read: while a recording is left, its guide may still be
  // missing from the list.
  await expect.poll(() => recordingsOnDisk(page)).toEqual([]);
  const { readGuideIds, readGuideById } = await libraryAccess(page);
  const guides = [];
  for (const id of await readGuideIds()) {
    const guide = unpack<Guide>(await readGuideById(id));
    // Each guide overwrites the same file, which works because the guides are handled one after
    // the other.
    const file = join(program.userData, 'video.webm');
    await saveVideo(guide, file);
    const wanted = ['-count_packets', '-show_entries', 'stream=nb_read_packets', '-of', 'csv=p=0'];
    // Counts the packets of the saved file. Empty output becomes 0, so a guide without a picture
    // stream shows up as `hasVideo: false`.
    const frames = Number(await program.run('ffprobe', '-v', 'error', ...wanted, file));
    guides.push({ steps: (await stepsOf(guide)).length, hasVideo: frames > 0 });
  }
  return guides;
}

/**
 * Compared as a whole list, so a second guide fails the test just as a lost step or an empty video
 * does.
 */
const oneGuide = [{ steps: 2, hasVideo: true }];
const moments = ['while recording', 'right after "Finish"'] as const;

test.each(moments)(
  'the program is killed %s: the next start offers the recording',
  async (moment) => {
    const { program, restart } = await startWithTwoSteps();
    if (moment !== 'while recording') await pressFinish(program);
    const page = await restart();
    await acceptRecovered(program, page);
    expect(await guidesOf(program, page)).toEqual(oneGuide);
  },
);

test.each(moments)('the recording page dies %s: nothing is lost', async (moment) => {
  const { program, page, recorder } = await startWithTwoSteps();
  if (moment !== 'while recording') await pressFinish(program);
  // Its window may have closed already.
  await crash(recorder).catch(() => {});
  await acceptRecovered(program, page);
  expect(await guidesOf(program, page)).toEqual(oneGuide);
});

test('the user quits while recording and discards it: nothing of it is left', async () => {
  const { program, page, restart } = await startWithTwoSteps();
  // The tray entry goes by a Spanish label, although the buttons of the page are in English.
  await program.chooseInTray('Cerrar');
  await program.click(page.getByRole('button', { name: 'Yes, discard' }));
  // The exit code also shows that the program ended by itself. Only then is it started again, to
  // look at what remains on disk.
  expect(await program.ended()).toBe(0);
  const restarted = await restart();
  expect([await recordingsOnDisk(restarted), await videoSize(restarted)]).toEqual([[], 0]);
});

test('the main page dies while recording: the recording goes on, and is not offered', async () => {
  const { program, page } = await startWithTwoSteps();
  const reloaded = await replaceMainPage(program, page);
  // This count does not wait, and relies on `replaceMainPage` having waited for a view.
  expect(await reloaded.getByText('A recording was recovered').count()).toBe(0);
  await pressFinish(program);
  expect(await guidesOf(program, reloaded)).toEqual(oneGuide);
});

test('the main page dies right after "Finish": the recording becomes one guide', async () => {
  const { program, page } = await startWithTwoSteps();
  await pressFinish(program);
  const reloaded = await replaceMainPage(program, page);
  await acceptRecovered(program, reloaded);
  expect(await guidesOf(program, reloaded)).toEqual(oneGuide);
});

test('the program is killed between storing the guide and removing the recording: there is one guide', async () => {
  const { program, page, restart } = await startWithTwoSteps();
  await page.evaluate(() => {
    const { delete: remove } = IDBObjectStore.prototype;
    // A plain function, not an arrow, because `this` must be the store. Only removals from
    // "recordings" fail; other stores get the real method, so the guide itself is stored as usual.
    IDBObjectStore.prototype.delete = function (key) {
      if (this.name === 'recordings') throw new Error('The program was killed before');
      return remove.call(this, key);
    };
  });
  await pressFinish(program);
  await waitForView(page, 'viewer');
  // Confirms the state that the test needs, a stored guide with its recording still there, before
  // the restart.
  expect(await recordingsOnDisk(page)).toHaveLength(1);

  const restarted = await restart();
  // Reads the disk without waiting for the viewer, as this start has no guide to make and so none
  // to open. The changed method went with the old page, so the removal can now succeed.
  expect(await guidesOnDisk(program, restarted)).toEqual(oneGuide);
  expect(await restarted.getByText('A recording was recovered').count()).toBe(0);
});

test('the disk has no room for the guide: the recording stays, and becomes its guide once there is room', async () => {
  const { program, page } = await startWithTwoSteps();
  await page.evaluate(() => {
    const { put } = IDBObjectStore.prototype;
    // Keeps the real method within reach of the page, so that a later call can put it back without
    // a reload, which would lose the state under test.
    Object.assign(globalThis, { makeRoom: () => (IDBObjectStore.prototype.put = put) });
    IDBObjectStore.prototype.put = () => {
      throw new DOMException('Failed to write blobs (IOError)', 'DataError');
    };
  });
  await pressFinish(program);
  await page.getByText('There is no room left on the disk.').waitFor();
  // The failed attempt must not have removed the recording, since "Retry" makes the guide from it.
  expect(await recordingsOnDisk(page)).toHaveLength(1);

  await page.evaluate('makeRoom()');
  await program.click(page.getByRole('button', { name: 'Retry' }));
  expect(await guidesOf(program, page)).toEqual(oneGuide);
});
