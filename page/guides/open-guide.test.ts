/*
 * Tests how a guide is opened, edited, saved and left, with the real hub and session on top of a
 * store kept in memory. The set-up before each test signs in, loads two guides and opens guide a.
 * Tests control the store through disk.work, whose promise it waits for, so that a write can fail,
 * hang or finish at a chosen moment. The hub then shows what is in memory, and onDisk what was
 * stored. An action that asks a question is started without being awaited, then answered, and
 * awaited last, since it cannot end before the answer.
 */
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';

// Hoisted code runs before the imports, so a module that reads the navigator while it loads
// already finds this one.
vi.hoisted(() => vi.stubGlobal('navigator', { language: 'en' }));
vi.mock('./store', () => import('./testing/memory-store'));
vi.mock('#page/outside/cloud/logs/logs');
vi.mock('#page/outside/recordings/recordings');

import type { Guide } from '#model/guide/guide';
import { changeStep } from '#model/guide/switches';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { changeHub, currentHub, initialHub } from '#page/hub/store';
import { beginSession } from '#page/session/session';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { currentModal } from '#page/ui/overlays/modals';
import { answerModal } from '#page/ui/testing/modals';
import { currentTranslation, languageLoaded, setLanguage } from '#page/ui/text/translation';
import { pendingTexts } from './edit-box-texts';
import { handleEditGuideDescriptionStart, handleEditSave, handleEditStepStart } from './edit-boxes';
import { fetchLibraryData, handleBackToLibrary, handleDeleteAllData } from './library';
import {
  addGuide,
  changeGuide,
  changeOpenGuide,
  handleViewGuide,
  releaseGuide,
} from './open-guide';
import { saveCurrentGuideAndHandleHistory, updateAndSaveGuide } from './saving';
import { disk, emptyDisk, onDisk } from './testing/memory-store';

const step = (id: string, title = id) => ({ id, title, description: '' });
const guide = sampleGuide({ id: 'a', steps: [step('one'), step('two'), step('three')] });
const other = sampleGuide({ id: 'b', title: 'Other' });

// The order matters: the disk is filled before the library is read, and the user is signed in
// before a guide is opened, because loading compares the user before and after. Each test starts
// in the viewer with guide a open and unchanged.
beforeEach(async () => {
  setLanguage('en');
  changeHub({ ...initialHub, isFullyAuthenticated: true });
  pretendSignIn('anna');
  emptyDisk(guide, other);
  await fetchLibraryData('anna');
  await handleViewGuide(guide);
});

const titles = (of?: Guide) => of?.steps.map(({ title }) => title);
/**
 * Gives entries such as "1 anna", so one comparison checks the number of entries, their versions
 * and their author.
 */
const versions = () => onDisk('a')?.history.map((entry) => `${entry.version} ${entry.userName}`);
const rename = (title: string) => changeOpenGuide((now) => ({ ...now, title }));

const answer = async (button: Parameters<typeof answerModal>[0]) =>
  (await answerModal(button)).title;

/**
 * The count goes down with each piece of disk work, not per guide. With 1, the first call sees 1
 * and throws, the next sees 0 and passes.
 */
function failNextWrites(times: number) {
  disk.work = async () => {
    if (times-- > 0) throw new Error('Disk full');
  };
}

/** Blocks the disk until the returned function is called. */
function holdDisk() {
  // The promise runs its callback at once, so this placeholder is replaced before the function
  // returns. After the release the promise stays resolved, and later disk work passes without
  // waiting.
  let release = () => {};
  const released = new Promise<void>((resolve) => (release = resolve));
  disk.work = () => released;
  return release;
}

/** Lets everything run that does not wait for the disk. */
const flushTasks = () => new Promise((resolve) => setTimeout(resolve));

/** Words are on their way into the box of step "two", until the dictation ends. */
async function dictate() {
  // The box is opened first, because opening one during a dictation would ask about the dictation.
  await handleEditStepStart('two');
  // Clearing the dictation in the hub is what lets the next question, about typed text, follow.
  const discard = vi.fn(() => changeHub({ dictation: undefined }));
  changeHub({ dictation: { discard } });
  return discard;
}

describe('leaving a guide', () => {
  test('writes nothing when nothing has changed', async () => {
    // Any write would now fail and raise a question that nobody answers, so the test could not
    // reach the library. The favourite mark alone therefore does not count as a change when
    // leaving.
    disk.work = () => Promise.reject(new Error('written'));
    changeOpenGuide((now) => ({ ...now, isFavorite: true }));
    await handleBackToLibrary();
    expect(currentHub()).toMatchObject({ view: 'library', currentGuide: undefined });
  });

  test('saves it with one new entry in its history and lists it without pictures', async () => {
    rename('New');
    await handleBackToLibrary();
    expect(onDisk('a')?.title).toBe('New');
    expect(versions()).toEqual(['1 anna']);
    const { guides } = currentHub();
    expect(guides.map(({ title }) => title)).toEqual(['New', 'Other']);
    expect(guides[0]).not.toHaveProperty('frames');
  });

  // Each row gives the button, the title of step two that is then on disk, and the state of the
  // hub. Cancelling drops the text but still leaves; only dismissing makes releaseGuide return
  // false, which keeps the viewer and the typed text.
  test.each([
    ['saves it', 'confirm', 'typed', { view: 'library', editStepTitle: '' }],
    ['drops it', 'cancel', 'two', { view: 'library', editStepTitle: '' }],
    ['stays with it', 'dismiss', 'two', { view: 'viewer', editStepTitle: 'typed' }],
  ] as const)('asks about a typed text, and %s', async (_what, button, title, state) => {
    await handleEditStepStart('two');
    changeHub({ editStepTitle: 'typed' });
    const left = handleBackToLibrary();
    expect(await answer(button)).toBe('Unsaved changes');
    await left;
    expect(onDisk('a')?.steps[1]?.title).toBe(title);
    expect(currentHub()).toMatchObject(state);
  });

  test.each([
    ['leaving', handleBackToLibrary],
    ['opening another step', () => handleEditStepStart('three')],
    ['opening the description', handleEditGuideDescriptionStart],
  ])('%s asks about a dictation, and only then about typed text', async (_what, leave) => {
    const discard = await dictate();
    changeHub({ editStepTitle: 'typed' });
    // Cancelling the question about the dictation means staying, unlike cancelling the one about
    // typed text. No second question comes, and both the dictation and the box remain.
    await Promise.all([leave(), answer('cancel')]);
    expect(discard).not.toHaveBeenCalled();
    expect(currentHub()).toMatchObject({ view: 'viewer', editingStepId: 'two' });

    const left = leave();
    expect(await answer('confirm')).toBe('Voice Dictation');
    expect(await answer('confirm')).toBe('Unsaved changes');
    await left;
    expect(discard).toHaveBeenCalledOnce();
    expect(titles(onDisk('a'))).toEqual(['one', 'typed', 'three']);
  });

  // The question closes by itself and counts as staying. The words have only just arrived in the
  // box, and leaving now would pass over them.
  test('stays with a dictation that ends while its question is open', async () => {
    await dictate();
    const left = handleBackToLibrary();
    expect(currentModal()?.title).toBe('Voice Dictation');
    changeHub({ editStepDescription: 'Spoken', dictation: undefined });
    await left;
    expect(currentModal()).toBeUndefined();
    expect(currentHub()).toMatchObject({ view: 'viewer', editStepDescription: 'Spoken' });
  });

  test('also saves what is typed during the write', async () => {
    rename('First');
    const release = holdDisk();
    const left = handleBackToLibrary();
    await expect.poll(() => currentHub().view).toBe('viewer');
    // This change comes after the first write has taken its copy of the guide. The loop in
    // releaseGuide finds the guide unsaved again and writes a second time before it lets go.
    changeOpenGuide((now) => ({ ...now, description: 'Later' }));
    release();
    await left;
    expect(onDisk('a')).toMatchObject({ title: 'First', description: 'Later' });
  });

  test('a guide that cannot be saved stays open until the user discards it', async () => {
    rename('New');
    // The three failures are used up by the first attempt, the retry after "confirm", and the
    // second attempt to leave. The read of the other guide then succeeds.
    failNextWrites(3);
    const left = handleViewGuide(other);
    expect(await answer('confirm')).toBe('Could not save last changes.');
    await answer('dismiss');
    await left;
    expect(currentHub()).toMatchObject({ view: 'viewer', currentGuide: { title: 'New' } });

    const again = handleViewGuide(other);
    // Cancelling gives up the unsaved title, so the disk keeps the one from the sample.
    await answer('cancel');
    await again;
    expect(currentHub().currentGuide?.title).toBe('Other');
    expect(onDisk('a')?.title).toBe('Print a page');
  });

  test('a hanging write times out, and later does not touch the next guide', async () => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    // The copy has the same step ids, so a late save that looked only for step "two" would find it
    // in the wrong guide.
    emptyDisk(guide, { ...guide, id: 'copy' });
    await handleEditStepStart('two');
    changeHub({ editStepTitle: 'typed' });
    const release = holdDisk();
    const saved = [handleEditSave(), handleEditSave()];
    const left = handleBackToLibrary();
    await answer('confirm');
    // Half of the 20 seconds that a save may take. The second release below starts its own limit
    // here, so the first gives up at 20 seconds and the second at 30.
    await vi.advanceTimersByTimeAsync(10_000);
    const leftAgain = releaseGuide({ unsavedEdits: 'save' });
    await vi.advanceTimersByTimeAsync(10_000);
    expect(await answer('cancel')).toBe('Could not save last changes.');
    await left;
    // New disk work passes from here on, while the earlier writes still hang on the old promise.
    disk.work = async () => undefined;
    await handleViewGuide({ id: 'copy' });
    await handleEditStepStart('two');
    rename('New');
    // The second release times out now, but its guide has been replaced. Instead of asking, it
    // starts again with the guide that is open, which is how the copy gets its new title on disk.
    await vi.advanceTimersByTimeAsync(10_000);
    expect([await leftAgain, onDisk('copy')?.title]).toEqual([true, 'New']);
    // Only now do the two old saves of step "two" finish. Neither may write "typed" into the copy
    // or close the box that is open there.
    release();
    await Promise.all(saved);
    await releaseGuide({ unsavedEdits: 'save' });
    expect(titles(onDisk('copy'))).toEqual(['one', 'two', 'three']);
    expect(currentHub().editingStepId).toBe('two');
  });

  test('saves typed texts without asking when told to', async () => {
    await handleEditGuideDescriptionStart();
    changeHub({ editGuideDescription: '<p>typed</p>' });
    expect(await releaseGuide({ unsavedEdits: 'save' })).toBe(true);
    expect(onDisk('a')?.description).toBe('<p>typed</p>');
  });
});

describe('the edit box', () => {
  test('writes to its own step, and nowhere if that was deleted', async () => {
    await handleEditStepStart('two');
    changeHub({ editStepTitle: 'typed' });
    // The new step moves "two" from index 1 to index 2, so a save by position would overwrite
    // "one".
    changeOpenGuide((now) => ({ ...now, steps: [step('new'), ...now.steps] }));
    await handleEditSave();
    expect(titles(onDisk('a'))).toEqual(['new', 'one', 'typed', 'three']);
    // Saving an edit box writes the guide but adds no history entry; that is left to a save point
    // or to leaving.
    expect(versions()).toEqual([]);

    await handleEditStepStart('three');
    changeHub({ editStepTitle: 'lost' });
    // Keeps the first three of four steps and so removes "three", whose box is open. The save then
    // has no target: it drops the text and closes the box.
    changeOpenGuide((now) => ({ ...now, steps: now.steps.slice(0, 3) }));
    await handleEditSave();
    expect(titles(onDisk('a'))).toEqual(['new', 'one', 'typed']);
    expect(currentHub().editingStepId).toBeUndefined();
  });

  test('stays open with its text when the save fails', async () => {
    await handleEditStepStart('two');
    changeHub({ editStepTitle: 'typed' });
    failNextWrites(1);
    await handleEditSave();
    expect(currentHub()).toMatchObject({
      editingStepId: 'two',
      editStepTitle: 'typed',
      topErrors: [{ message: 'Could not save last changes. Disk full' }],
    });
    // The failed change is taken back in memory, and only the box still holds the text. The second
    // save starts from there and also removes the error.
    expect(titles(currentHub().currentGuide)).toEqual(['one', 'two', 'three']);
    await handleEditSave();
    expect(titles(onDisk('a'))).toEqual(['one', 'typed', 'three']);
    expect(currentHub().topErrors).toEqual([]);
  });

  // Two comparisons are at work. The disk still holds B, so the guide must be written; but it
  // equals the guide as it was opened, so the history gets nothing.
  test('saved as B and typed back to A: A is written, without an entry', async () => {
    await handleEditStepStart('two');
    changeHub({ editStepTitle: 'B' });
    await handleEditSave();
    await handleEditStepStart('two');
    changeHub({ editStepTitle: 'two' });
    const left = handleBackToLibrary();
    await answer('confirm');
    await left;
    expect(titles(onDisk('a'))).toEqual(['one', 'two', 'three']);
    expect(versions()).toEqual([]);
  });

  test('opens empty for a default text of the current language', async () => {
    setLanguage('es');
    // The Spanish texts must be there before the step is built from one of them.
    await languageLoaded();
    changeOpenGuide((now) => ({
      ...now,
      steps: [
        step('en', 'Click here'),
        step('es', currentTranslation().t('recorder.defaultStepDescription')),
      ],
    }));
    const begins = async (id: string) => {
      await handleEditStepStart(id);
      return currentHub().editStepTitle;
    };
    expect([await begins('en'), await begins('es')]).toEqual(['Click here', '']);
  });

  test('keeps what is typed while it is saved to make room for another', async () => {
    await handleEditStepStart('two');
    changeHub({ editStepTitle: 'typed' });
    const release = holdDisk();
    const opened = handleEditStepStart('three');
    await answer('confirm');
    // Lets the write of "typed" begin, so that the next text arrives during it and not before it.
    await flushTasks();
    changeHub({ editStepTitle: 'typed on' });
    release();
    await opened;
    expect(titles(onDisk('a'))).toEqual(['one', 'typed on', 'three']);
    expect(currentHub().editingStepId).toBe('three');
  });

  // The box shows a default text as empty, so an empty field can mean "untouched" or "nothing
  // wanted". An untouched title keeps its default, while an untouched default description is
  // stored as empty.
  test.each([
    ['"Save"', handleEditSave],
    ['leaving and confirming', () => Promise.all([handleBackToLibrary(), answer('confirm')])],
    ['a save point', saveCurrentGuideAndHandleHistory],
  ])('a default title left empty stays, a default description goes: %s', async (_how, save) => {
    const { t } = currentTranslation();
    const title = t('recorder.defaultStepDescription');
    const texts = { title, description: t('app.steps.newStepDescription') };
    await updateAndSaveGuide((now) => changeStep(now, 'one', texts));
    await updateAndSaveGuide((now) => changeStep(now, 'two', texts));
    // Step "one" is always saved with handleEditSave, and covers a changed title with an untouched
    // description. Step "two" covers the reverse, and goes through the way of saving that is being
    // tested.
    await handleEditStepStart('one');
    changeHub({ editStepTitle: 'Open' });
    await handleEditSave();
    await handleEditStepStart('two');
    changeHub({ editStepDescription: 'The menu at the top' });
    await save();
    expect(onDisk('a')?.steps).toMatchObject([
      { title: 'Open', description: '' },
      { title, description: 'The menu at the top' },
      { title: 'three' },
    ]);
    // Nothing may count as unsaved afterwards, or the next attempt to leave would ask about text
    // that nobody typed.
    expect(pendingTexts(currentHub())).toBeUndefined();
  });

  test('a title that was typed, saved and then erased is erased', async () => {
    const { t } = currentTranslation();
    await updateAndSaveGuide((now) =>
      changeStep(now, 'two', { title: t('recorder.defaultStepDescription') }),
    );
    await handleEditStepStart('two');
    // After the first round the stored title is "typed" and no longer the default, so the empty
    // box in the second round is a real deletion.
    for (const editStepTitle of ['typed', '']) {
      changeHub({ editStepTitle });
      await saveCurrentGuideAndHandleHistory();
    }
    expect(titles(onDisk('a'))).toEqual(['one', '', 'three']);
  });

  test('is neither saved nor closed while words are dictated into it', async () => {
    await dictate();
    changeHub({ editStepTitle: 'typed' });
    await handleEditSave();
    expect(titles(onDisk('a'))).toEqual(['one', 'two', 'three']);
    changeHub({ dictation: undefined });
    const release = holdDisk();
    const saved = handleEditSave();
    // The dictation starts while the write is held. The text from before it is stored, but the box
    // must stay open for the words to come.
    await dictate();
    release();
    await saved;
    expect(titles(onDisk('a'))).toEqual(['one', 'typed', 'three']);
    expect(currentHub().editingStepId).toBe('two');
  });

  test('keeps what is typed during its save', async () => {
    await handleEditStepStart('two');
    changeHub({ editStepTitle: 'typed' });
    const release = holdDisk();
    const saved = handleEditSave();
    // The save stores the text as it was when it began. Closing the box afterwards would lose "
    // on", so it stays open with the longer text.
    changeHub({ editStepTitle: 'typed on' });
    release();
    await saved;
    expect(currentHub()).toMatchObject({ editingStepId: 'two', editStepTitle: 'typed on' });
    expect(titles(currentHub().currentGuide)).toEqual(['one', 'typed', 'three']);
  });
});

// Both functions must treat the open guide alike, so they share these tests. On a failed write
// changeGuide rejects; the catch turns that into the undefined that the tests expect from both.
describe.each([
  ['updateAndSaveGuide', updateAndSaveGuide],
  [
    'changeGuide',
    (change: (guide: Guide) => Guide) => changeGuide('a', change).catch(() => undefined),
  ],
])('%s on the open guide', (_name, save) => {
  // Each call makes a new id. If the change were applied once for the disk and once for memory,
  // the ids would differ and the comparison below would fail.
  const addStep = (now: Guide) => ({
    ...now,
    steps: [...now.steps, step(crypto.randomUUID(), 'added')],
  });

  test('disk and memory agree, new ids included, and leaving gives one history entry', async () => {
    await save(addStep);
    expect(onDisk('a')?.steps).toHaveLength(4);
    expect(currentHub().currentGuide).toEqual(onDisk('a'));
    await handleBackToLibrary();
    expect(versions()).toEqual(['1 anna']);
  });

  test('an edit of the same field during the save stays', async () => {
    const release = holdDisk();
    const saved = save((now) => ({ ...now, title: 'Saved' }));
    // Lets the save take up its change before the title is edited again. Its result must then be
    // merged into memory without replacing the newer title.
    await flushTasks();
    rename('Typed meanwhile');
    release();
    await saved;
    expect(currentHub().currentGuide?.title).toBe('Typed meanwhile');
  });

  test('a change that is taken back in memory is taken back on disk when leaving', async () => {
    await save((now) => ({ ...now, tags: ['new'] }));
    // The guide is again as it was opened, but the disk has the new tags. Comparing only with the
    // opened guide would leave them there.
    changeOpenGuide((now) => ({ ...now, tags: guide.tags }));
    await handleBackToLibrary();
    expect(onDisk('a')?.tags).toEqual(guide.tags);
  });

  test('a failed write undoes only its own change, so a retry applies it once', async () => {
    failNextWrites(1);
    const saved = save(addStep);
    // Runs before the write has failed. Putting back the whole earlier guide would lose this step;
    // undoing nothing would make the retry add "added" twice.
    changeOpenGuide((now) => ({ ...now, steps: [step('typed'), ...now.steps] }));
    expect(await saved).toBeUndefined();
    await save(addStep);
    expect(titles(onDisk('a'))).toEqual(['typed', 'one', 'two', 'three', 'added']);
  });

  test('a change made while the guide is being left is written', async () => {
    rename('New');
    const release = holdDisk();
    const left = handleBackToLibrary();
    await flushTasks();
    // The leaving is already waiting for its own write when this change arrives. It must not close
    // the guide and lose the file id.
    const saved = save((now) => ({ ...now, driveFileId: 'file' }));
    release();
    await Promise.all([left, saved]);
    expect(onDisk('a')).toMatchObject({ title: 'New', driveFileId: 'file' });
  });
});

describe('save errors', () => {
  const errors = () => currentHub().topErrors.map(({ message }) => message);
  const retitle = (now: Guide) => ({ ...now, title: 'New' });

  // The user's title is still lost, so a later write that succeeds in the background must not
  // remove the message about it.
  test('the error of an undone change survives a background write', async () => {
    failNextWrites(1);
    await updateAndSaveGuide(retitle);
    await changeGuide('a', (now) => ({ ...now, driveFileId: 'file' }));
    expect(errors()).toEqual(['Could not save last changes. Disk full']);
  });

  test.each([
    ['the open guide', () => updateAndSaveGuide(retitle)],
    ['a stored guide', () => changeGuide('b', retitle)],
    ['a new guide', () => addGuide(sampleGuide({ id: 'c' }))],
  ])('a file missing from %s is named, and the next save keeps the error', async (_, save) => {
    disk.missing = ['clip.mp4'];
    await save();
    // The next save finds nothing missing, but that does not bring the file back, so the message
    // must stay. The three rows reach it through an open, a stored and a new guide.
    disk.missing = [];
    await updateAndSaveGuide((now) => ({ ...now, description: 'Later' }));
    expect(errors()).toEqual(['Could not save last changes. clip.mp4']);
  });
});

describe('changes by id', () => {
  test('reach a guide that is open, stored or being opened, and never revive a deleted one', async () => {
    const star = (now: Guide) => ({ ...now, isFavorite: true });
    await changeGuide('a', star);
    expect([onDisk('a'), currentHub().currentGuide].map((one) => one?.isFavorite)).toEqual([
      true,
      true,
    ]);
    await changeGuide('b', star);
    expect([onDisk('b'), currentHub().guides[1]].map((one) => one?.isFavorite)).toEqual([
      true,
      true,
    ]);
    // No stored guide has this id, so the change resolves with undefined and writes nothing.
    await changeGuide('gone', star);
    expect(onDisk('gone')).toBeUndefined();

    const release = holdDisk();
    const opened = handleViewGuide(other);
    // By now guide a is closed and b is being read, so b is neither open nor safely changed on
    // disk alone. changeGuide waits for that read, calls itself again and then finds b open.
    await expect.poll(() => currentHub().view).toBe('loading');
    const changed = changeGuide('b', (now) => ({ ...now, title: 'Late' }));
    release();
    await Promise.all([opened, changed]);
    expect(currentHub().currentGuide?.title).toBe('Late');
  });

  test('a guide that loads after a sign-out is not shown', async () => {
    const release = holdDisk();
    const opened = handleViewGuide(other);
    await expect.poll(() => currentHub().view).toBe('loading');
    // The user id no longer matches the one noted when loading began. loadIntoEditor therefore
    // rejects with a cancel, which handleViewGuide passes over without showing an error.
    beginSession(null);
    release();
    await opened;
    expect(currentHub().currentGuide).toBeUndefined();
  });
});

test('deleting all data also deletes the open guide, despite pending saves', async () => {
  rename('New');
  // Each piece of disk work leaves its resolver here and waits, so the test can let them through
  // one by one.
  const waiting: (() => void)[] = [];
  disk.work = () => new Promise((resolve) => waiting.push(resolve));
  const saved = saveCurrentGuideAndHandleHistory();
  await flushTasks();
  const deleted = handleDeleteAllData();
  // Makes the guide unsaved again while the deletion waits. The second save would write it back
  // after the deletion if it were not held off.
  rename('Newer');
  const savedAgain = saveCurrentGuideAndHandleHistory();
  for (let release = waiting.shift(); release; release = waiting.shift()) {
    release();
    // The work just released may queue more. Flushing first lets that arrive, so the loop ends
    // only when nothing is waiting.
    await flushTasks();
  }
  await Promise.all([saved, deleted, savedAgain]);
  expect([onDisk('a'), onDisk('b')]).toEqual([undefined, undefined]);
  expect(currentHub()).toMatchObject({ view: 'library', currentGuide: undefined, guides: [] });
});

// The error is stored under a fixed key, which is how the later success can find and remove it.
test('a failure to delete all data is shown until a retry succeeds', async () => {
  disk.work = () => Promise.reject(new Error('Disk full'));
  await handleDeleteAllData();
  expect(currentHub().topErrors).toMatchObject([{ message: 'Error deleting all data: Disk full' }]);
  disk.work = () => Promise.resolve();
  await handleDeleteAllData();
  expect(currentHub()).toMatchObject({ topErrors: [], guides: [] });
});

describe('the initial load of the library', () => {
  beforeEach(() => {
    // The outer set-up has already run with real timers. The returned function puts them back
    // after each test.
    vi.useFakeTimers();
    return () => void vi.useRealTimers();
  });

  test('times out after a minute, ignores a late result, and can be retried', async () => {
    // Removes the guides and the open guide that the set-up loaded, so that an empty list below
    // proves that the late result was ignored.
    changeHub({ ...initialHub, isFullyAuthenticated: true });
    const release = holdDisk();
    const read = fetchLibraryData('anna');
    // One millisecond short of the limit of 60,000, so the next step shows exactly where it falls.
    await vi.advanceTimersByTimeAsync(59_999);
    expect(currentHub().view).toBe('loading');
    await vi.advanceTimersByTimeAsync(1);
    await read;
    const error = { title: 'Error loading library', details: 'Timeout loading library data' };
    expect(currentHub()).toMatchObject({ view: 'error', error });
    release();
    await vi.advanceTimersByTimeAsync(1000);
    expect(currentHub()).toMatchObject({ view: 'error', guides: [] });

    // The failed load has marked the data as not loaded, so going back reads the library again
    // instead of showing an empty list.
    await handleBackToLibrary();
    expect(currentHub()).toMatchObject({ view: 'library', guides: [{ id: 'a' }, { id: 'b' }] });
  });
});
