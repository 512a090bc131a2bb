/*
 * Exercises the tutorial's flow through the hub, session and tutorial stores, with library
 * navigation, settings storage and `localStorage` replaced. `watchTutorial` is subscribed for the
 * length of a test, so a change to a store is enough to set the flow going. The tests then read
 * the resulting step, the saved marks or the open dialogs.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { handleBackToLibrary } from '#page/guides/library';
import { closeDialog, openDialog } from '#page/hub/dialogs';
import { changeHub, currentHub, type Hub, initialHub } from '#page/hub/store';
import { advanceTutorial, endTutorial, useTutorial } from '#page/hub/tutorial';
import { updateSession } from '#page/session/session';
import { updateUserSettings } from '#page/session/settings';
import { pretendSignIn, testAccount } from '#page/session/testing/sign-in';
import { handleStartTutorial, watchTutorial } from './flow';

vi.mock('#page/guides/library', () => ({ handleBackToLibrary: vi.fn() }));
// Resolves to true, meaning saved, so that `markAsSeen` logs no error. `clearAllMocks` below
// forgets the calls but keeps this implementation.
vi.mock('#page/session/settings', () => ({ updateUserSettings: vi.fn(async () => true) }));

const stored = new Map<string, string>();
const step = () => useTutorial.getState().step;

/**
 * Meets the sign-in, data and view conditions of an automatic start. `changes` is spread last, so
 * a test can override these, for example with `view: 'loading'`.
 */
function showLibrary(changes: Partial<Hub> = {}) {
  changeHub({
    isFullyAuthenticated: true,
    isDataLoadedForCurrentUser: true,
    view: 'library',
    ...changes,
  });
}

// The stores outlive a single test. They are reset before `watchTutorial` subscribes, so the reset
// itself cannot start a tutorial; subscribing also clears the two flags kept in the flow module.
beforeEach(() => {
  vi.clearAllMocks();
  stored.clear();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  });
  changeHub(initialHub);
  endTutorial();
  pretendSignIn('anna');
  onTestFinished(watchTutorial());
});

// Settings storage is mocked, so the account still counts as new at the second `showLibrary`. What
// keeps the step at IDLE there is the flag for one automatic start per watch.
test('a new user with an empty library is greeted once, and marked at once', () => {
  showLibrary({ view: 'loading' });
  expect(step()).toBe('IDLE');
  showLibrary();
  expect(step()).toBe('INTRO');
  expect(updateUserSettings).toHaveBeenCalledExactlyOnceWith({ hasSeenTutorial: true });
  endTutorial();
  showLibrary();
  expect(step()).toBe('IDLE');
});

// Queue and import flag change in one call, as do import flag and guides. Between two calls the
// library would look empty and idle, and the tutorial would start too early.
test.each([
  ['with a guide', [{ id: 'guide' } as Hub['guides'][number]], 'IDLE'],
  ['without one', [], 'INTRO'],
] as const)('a file that was opened is imported first; it ends %s', (_, guides, expected) => {
  showLibrary({ queuedFileForImport: '/home/anna/a.veld' });
  changeHub({ queuedFileForImport: undefined, isImportingOpenedFile: true });
  expect(step()).toBe('IDLE');
  changeHub({ guides, isImportingOpenedFile: false });
  expect(step()).toBe(expected);
});

// One check at the end covers both cases, since a wrong start in the first would leave the step at
// INTRO.
test('it does not start by itself for a user who has guides, or has seen it', () => {
  showLibrary({ guides: [{ id: 'guide' } as Hub['guides'][number]] });
  updateSession({ userDocument: testAccount('anna', { hasSeenTutorial: true }) });
  showLibrary({ guides: [] });
  expect(step()).toBe('IDLE');
});

test('completed on this machine before: only the last card shows, without confetti', () => {
  stored.set('tutorial_completed_anna', 'true');
  showLibrary();
  expect(useTutorial.getState()).toMatchObject({ step: 'COMPLETED', showTutorialConfetti: false });
});

test('signals count only while it runs, and in any order', () => {
  advanceTutorial('COMPLETED');
  expect([step(), stored.size]).toEqual(['IDLE', 0]);
  advanceTutorial('INTRO');
  advanceTutorial('COMPLETED');
  expect(stored.get('tutorial_completed_anna')).toBe('true');
  expect(updateUserSettings).toHaveBeenCalledWith({ hasSeenTutorial: true });
  advanceTutorial('RECORDING');
  expect(step()).toBe('RECORDING');
});

// Settings are open before START_SETTINGS arrives, so no hub change follows; the subscription to
// the tutorial store has to notice. EXIT_SETTINGS is the reverse case and waits for the hub to
// report the closing.
test('it follows the settings screen, also one that is open already, and an exit closes that', () => {
  advanceTutorial('INTRO');
  openDialog('settings', {});
  advanceTutorial('START_SETTINGS');
  expect(step()).toBe('CREATE_TEMPLATE');
  advanceTutorial('EXIT_SETTINGS');
  closeDialog('settings');
  expect(step()).toBe('CREATE_NEW_GUIDE');
  openDialog('settings', {});
  endTutorial({ isExit: true });
  expect(currentHub().dialogs).toEqual([]);
});

// The account has already seen the tutorial, so INTRO can come only from the explicit start.
// `forceRestart` keeps that from jumping to the last card.
test.each([
  ['leaves the guide', 'library', 'INTRO'],
  ['stays', 'viewer', 'IDLE'],
] as const)('a start from the editor waits, and the user %s', async (_, view, expected) => {
  updateSession({ userDocument: testAccount('anna', { hasSeenTutorial: true }) });
  showLibrary({ view: 'viewer' });
  // The extra tick makes leaving the guide take time. A start that did not wait for it would
  // already have left IDLE at the check inside.
  vi.mocked(handleBackToLibrary).mockImplementation(async () => {
    await Promise.resolve();
    expect(step()).toBe('IDLE');
    changeHub({ view });
  });
  await handleStartTutorial({ forceRestart: true });
  expect(step()).toBe(expected);
});
