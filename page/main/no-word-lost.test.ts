/** Random walks through the program, on a disk that is slow and fails. */
import { beforeAll, expect, test, vi } from 'vitest';

// Runs before the imports, so a module that reads the language while it loads finds one.
vi.hoisted(() => vi.stubGlobal('navigator', { language: 'en' }));
// The store in memory has a `disk` whose work the walk can slow down and make fail.
vi.mock('#page/guides/store', () => import('#page/guides/testing/memory-store'));
vi.mock('#page/outside/cloud/logs/logs');
vi.mock('#page/outside/cloud/accounts/accounts', () => ({
  // `beginSession` is imported further down, which works because it is read only when a logout
  // runs.
  logoutUser: async () => beginSession(null),
}));
vi.mock('#page/outside/desktop', () => ({
  desktop: { forceWindowClose: () => undefined, cancelWindowClose: () => undefined },
}));

import { sampleGuide } from '#model/guide/testing/sample-guide';
import { handleCreateBlankGuide } from '#page/create/blank-guide';
import {
  handleEditGuideDescriptionStart,
  handleEditSave,
  handleEditStepStart,
} from '#page/guides/edit-boxes';
import { handleBackToLibrary } from '#page/guides/library';
import { changeGuide, changeOpenGuide, handleViewGuide } from '#page/guides/open-guide';
import { disk, emptyDisk, onDisk } from '#page/guides/testing/memory-store';
import { closeAllModals, closeModal, currentModal } from '#page/ui/overlays/modals';
import { changeHub, currentHub } from '#page/hub/store';
import { beginSession } from '#page/session/session';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { closeWindow } from './closing';
import { guardSignIn } from './account/sign-in-gate';
import { handleLogout } from './account/sign-out';

const ids = ['a', 'b', 'c'];
const step = (id: string) => ({ id, title: id, description: '' });

// With fake timers, long waits for the disk take no real time. Errors on the console are silenced
// because the walks make the disk fail on purpose.
beforeAll(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  guardSignIn();
});

test('after any sequence of actions, every typed word is in its own guide', async () => {
  // The seed stands on both sides so that a failure names it; the same seed then repeats the walk.
  for (let seed = 1; seed <= 300; seed++) expect([seed, await walk(seed)]).toEqual([seed, []]);
});

/** Performs random actions, and returns the words that are missing or in the wrong guide. */
async function walk(seed: number): Promise<string[]> {
  // All choices, also those of the disk, draw from this one sequence. One draw more or less
  // changes every later step of a seed's walk.
  const random = randomNumbers(seed);
  const pick = <T>(list: readonly [T, ...T[]]) =>
    list[Math.floor(random() * list.length)] ?? list[0];
  // Ends the session and closes the modals before the disk is refilled, so that a walk starts
  // without the state of the one before.
  beginSession(null);
  closeAllModals();
  emptyDisk(...ids.map((id) => sampleGuide({ id, steps: [step('one'), step('two')] })));
  await vi.advanceTimersByTimeAsync(100);
  pretendSignIn('anna');
  await vi.advanceTimersByTimeAsync(100);
  const slowness = pick([3000, 30_000]);
  // Each piece of disk work waits for a random time and then fails in about one case in ten, so an
  // error arrives long after the action that caused it.
  disk.work = async () => {
    await new Promise((resolve) => setTimeout(resolve, random() * slowness));
    if (random() < 0.1) throw new Error('Disk full');
  };

  /** Each word, and the guide that it was typed in. */
  const words = new Map<string, string>();
  const word = () => {
    // The number makes each word unique, and the full stop ends it: without it, `word1` would also
    // be found inside `word12`.
    const next = `word${words.size}.`;
    words.set(next, currentHub().currentGuide?.id ?? '');
    return next;
  };
  // Types into the step title if a step is being edited, else into the description if that is
  // open, else straight into the guide's title.
  const type = () => {
    const { editingStepId, editStepTitle, isEditingGuideDescription, editGuideDescription } =
      currentHub();
    if (editingStepId) changeHub({ editStepTitle: editStepTitle + word() });
    else if (isEditingGuideDescription)
      changeHub({ editGuideDescription: editGuideDescription + word() });
    else changeOpenGuide((guide) => ({ ...guide, title: guide.title + word() }));
  };
  // Continues the tags typed so far, or starts from the guide's own tags if nothing has been typed
  // yet.
  const typeTag = () => {
    const { typedTags, currentGuide } = currentHub();
    changeHub({ typedTags: `${typedTags ?? currentGuide?.tags.join()},${word()}` });
  };
  // Mostly people type.
  const atWork = [
    type,
    type,
    type,
    () => changeOpenGuide((guide) => ({ ...guide, title: guide.title + word() })),
    typeTag,
    () => handleEditStepStart(pick(['one', 'two'])),
    () => handleEditGuideDescriptionStart(),
    () => handleEditSave(),
    () => handleBackToLibrary(),
  ] as const;
  // Gives the guide back unchanged, and may pick one that is not open, so a write can cross with
  // the typing elsewhere.
  const changeLate = () => changeGuide(pick(['a', 'b', 'c']), (guide) => guide);
  const anytime = [
    () => handleViewGuide({ id: pick(['a', 'b', 'c']) }),
    () => handleCreateBlankGuide(),
    () => closeWindow(),
    () => handleLogout(),
    () => beginSession(null),
    () => changeLate().catch(() => undefined),
  ] as const;

  for (let i = 0; i < 100; i++) {
    const { view } = currentHub();
    // An open modal blocks the other actions until it is answered, with yes in about 70% of the
    // cases. Without one, the view decides: sign in, mostly edit in the viewer, or do something
    // that can happen anywhere. Sometimes only time passes.
    if (currentModal()) answer(random() < 0.7);
    else if (view === 'auth') pretendSignIn(pick(['anna', 'anna', 'ben']));
    else if (view === 'viewer' && random() < 0.8) void pick(atWork)();
    else if (random() < 0.5) void pick(anytime)();
    // The actions above are not awaited, so they overlap with disk work that is still running. A
    // pick of 0 lets the next action follow with no time between.
    await vi.advanceTimersByTimeAsync(random() * pick([0, 300, 300, 3000]));
  }

  // From here the disk neither waits nor fails. Twenty rounds of ten seconds let unfinished saves
  // end, with every modal confirmed and anna signed in again where needed.
  disk.work = async () => undefined;
  for (let i = 0; i < 20; i++) {
    await vi.advanceTimersByTimeAsync(10_000);
    if (currentModal()) answer(true);
    else if (currentHub().view === 'auth') pretendSignIn('anna');
    else void handleBackToLibrary();
  }
  // Guides created during the walk are known only through the words typed in them.
  const guides = new Set([...ids, ...words.values()]);
  return [...words].flatMap(([typed, home]) =>
    [...guides]
      .filter((id) => JSON.stringify(onDisk(id)).includes(typed) !== (id === home))
      .map((id) => `${typed} was typed in ${home}: look into ${id}`),
  );
}

/** Saves, retries or stays, but never discards. */
function answer(yes: boolean): void {
  // Kept from before `onConfirm`, so that the modal passed to `closeModal` is the one that was
  // answered.
  const config = currentModal();
  if (!config) return;
  if (yes) config.onConfirm?.();
  closeModal(config);
}

/** Numbers from 0 to 1, the same for the same seed. */
function randomNumbers(seed: number): () => number {
  // Must not start at 0, which would stay 0 for good; the walks start at seed 1. That seed gives
  // the state 48271 first, and so about 0.00002. The products stay far below the largest exact
  // integer, so no digits are lost.
  let state = seed;
  return () => {
    state = (state * 48_271) % 2_147_483_647;
    return state / 2_147_483_647;
  };
}
