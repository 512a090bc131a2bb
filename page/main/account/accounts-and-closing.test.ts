/*
 * Runs sign-in, refusal, sign-out and window closing against the real hub, session and modals,
 * with mocks for the cloud, the desktop, the recordings and the guide store. The gate, the account
 * check and the tray are started once and stay connected for all tests. Before each test the
 * shared state is therefore brought back by signing out, clearing modals, notifications and disk,
 * and signing in as anna. The clock is fake, so whatever waits for a timer stands still until a
 * test advances it, directly or through `settled` and `press`.
 */
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';

// Hoisted above the imports, so that the language is there before any module loads. The tests
// compare English texts.
vi.hoisted(() => vi.stubGlobal('navigator', { language: 'en' }));
vi.mock('#page/guides/store', () => import('#page/guides/testing/memory-store'));
vi.mock('#page/outside/cloud/logs/logs');
/**
 * One object serves as several mocked modules; each importer takes the names it needs. It must be
 * hoisted because the `vi.mock` factories that return it run before ordinary constants exist.
 */
const outside = vi.hoisted(() => ({
  logoutUser: vi.fn(async () => {}),
  getSettings: vi.fn(async (): Promise<unknown> => undefined),
  updateTemplate: vi.fn<(userId: string, change: object) => Promise<void>>(),
  desktop: {
    forceWindowClose: vi.fn(),
    cancelWindowClose: vi.fn(),
    cancelRecording: vi.fn(),
    updateUserStatus: vi.fn(),
    onTrayAction: vi.fn<(callback: (action: string) => void) => void>(),
  },
}));
vi.mock('#page/outside/cloud/accounts/accounts', () => outside);
vi.mock('#page/outside/cloud/accounts/user-documents', () => outside);
vi.mock('#page/outside/cloud/templates', () => outside);
vi.mock('#page/outside/desktop', () => outside);
/**
 * There is one running recording, with the id 'running', and waiting for its end takes no time.
 */
const recordings = vi.hoisted(() => ({
  runningRecordings: async () => ['running'],
  waitForEnd: async () => {},
  removeRecording: vi.fn(async (_id: string) => {}),
}));
vi.mock('#page/outside/recordings/recordings', () => recordings);

import { readTemplate } from '#model/account/template';
import type { UserDocument } from '#model/account/user';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { handleEditStepStart } from '#page/guides/edit-boxes';
import { handleBackToLibrary } from '#page/guides/library';
import { handleViewGuide } from '#page/guides/open-guide';
import { disk, emptyDisk, onDisk } from '#page/guides/testing/memory-store';
import { closeAllModals, closeModal, currentModal } from '#page/ui/overlays/modals';
import { addNotification, updateNotification } from '#page/hub/jobs/notifications';
import { openDialog } from '#page/hub/dialogs';
import { reportUnsavedSettings } from '#page/hub/settings-screen';
import { changeHub, currentHub } from '#page/hub/store';
import { startTestJob } from '#page/hub/testing/jobs';
import { beginSession, updateSession } from '#page/session/session';
import { pretendSignIn, testAccount } from '#page/session/testing/sign-in';
import { createUserStore } from '#page/session/user-store';
import { scheduleSave } from '#page/settings/design/autosave';
import { checkAccounts } from './account-check';
import { closeWindow } from '../closing';
import { guardSignIn } from './sign-in-gate';
import { handleLogout, signOutDeletedAccount } from './sign-out';
import { connectTray } from '../tray';

const guide = sampleGuide({ id: 'a' });
/**
 * Lets promises and timers of up to 10 ms finish, which is far below the two minutes between
 * account checks.
 */
const settled = () => vi.advanceTimersByTimeAsync(10);

// The fake clock comes first, so that the intervals and timeouts set by the parts started below
// follow it.
vi.useFakeTimers();
guardSignIn();
checkAccounts();
connectTray();
const { onTrayAction } = outside.desktop;
/**
 * Noted before the first sign-in; the tray tests expect that nothing has subscribed by then.
 */
const heardAtOnce = onTrayAction.mock.calls.length > 0;

async function signIn(id: string) {
  pretendSignIn(id);
  await settled();
}

/** Leaves a typed text in an edit box. */
async function type() {
  await handleViewGuide(guide);
  await handleEditStepStart('step_1');
  // The text goes straight into the hub, as no edit box is rendered here.
  changeHub({ editStepTitle: 'typed' });
}

/**
 * Runs the callback of the current question and then closes that same question, not one which the
 * callback may have opened. Without a question it only advances the clock.
 */
async function press(button: 'onConfirm' | 'onCancel') {
  const config = currentModal();
  config?.[button]?.();
  if (config) closeModal(config);
  await settled();
}

/**
 * Reads the stored title of the first step, the one that `type` edits.
 */
const saved = () => onDisk('a')?.steps[0]?.title;

beforeEach(async () => {
  // Like a working cloud, a logout ends the session. This also replaces the failing or slow
  // versions that single tests put in.
  outside.logoutUser.mockImplementation(async () => beginSession(null));
  outside.getSettings.mockImplementation(async () => testAccount('anna'));
  outside.desktop.forceWindowClose.mockClear();
  outside.desktop.cancelWindowClose.mockClear();
  // The gate ignores a user who is already admitted. Signing out first makes the sign-in below a
  // real change that loads the library again.
  beginSession(null);
  await settled();
  closeAllModals();
  changeHub({ notifications: [] });
  // The disk is filled before the sign-in, because admission fetches the library at once.
  emptyDisk(guide, sampleGuide({ id: 'b', userId: 'ben' }));
  await signIn('anna');
});

describe('the sign-in gate', () => {
  test('shows a user their own guides once their document has arrived', async () => {
    expect(currentHub()).toMatchObject({ view: 'library', guides: [{ id: 'a' }] });
    // Anna is still admitted when the session turns to ben, so the gate locks without waiting for
    // his document.
    beginSession({ uid: 'ben', email: '' });
    expect(currentHub()).toMatchObject({ view: 'auth', guides: [] });
    updateSession({ userDocument: testAccount('ben') });
    await settled();
    expect(currentHub()).toMatchObject({ view: 'library', guides: [{ id: 'b' }] });
  });

  test.each<Partial<UserDocument>>([{ isDisabled: true }, { isApproved: false }])(
    'locks out a user with %o, and saves their typed text',
    async (change) => {
      await type();
      updateSession({ userDocument: testAccount('anna', change) });
      // Checked without waiting: the gate changes the view and empties the list before its first
      // await. The typed text is saved only after that.
      expect(currentHub()).toMatchObject({ view: 'auth', guides: [] });
      await settled();
      expect(saved()).toBe('typed');
      // The change is still credited to anna, although she is locked out by the time it is
      // written.
      expect(onDisk('a')?.history).toMatchObject([{ userName: 'anna' }]);
      expect(currentHub()).toMatchObject({ currentGuide: undefined, guides: [] });
    },
  );

  test('keeps a user whose document does not say whether they are approved', () => {
    // An undefined approval counts as approved, unlike the explicit false in the cases above.
    updateSession({ userDocument: testAccount('anna', { isApproved: undefined }) });
    expect(currentHub().view).toBe('library');
  });

  test('keeps a guide that could not be saved across sign-ins', async () => {
    await type();
    // With a failing disk the guide cannot be released, so it stays in memory after the lock.
    disk.work = () => Promise.reject(new Error('Disk full'));
    beginSession(null);
    await settled();
    expect(currentModal()?.message).toBe('Disk full');
    closeAllModals();
    disk.work = async () => undefined;
    await signIn('ben');
    expect(currentHub().view).toBe('library');
    // Ben goes back to the library without being asked about the text that anna left behind.
    await handleBackToLibrary();
    expect(currentModal()).toBeUndefined();
    beginSession(null);
    await signIn('anna');
    expect(saved()).toBe('typed');
  });
});

test('signing in again before the guide is saved reopens it', async () => {
  await type();
  const write = vi
    .spyOn(disk, 'work')
    .mockImplementationOnce(() => new Promise((resolve) => setTimeout(resolve, 5000)));
  beginSession(null);
  await settled();
  expect(write).toHaveBeenCalledOnce();
  await signIn('anna');
  expect(currentHub()).toMatchObject({ view: 'viewer', editStepTitle: 'typed' });
  await vi.advanceTimersByTimeAsync(5000);
  expect(saved()).toBe('typed');
  // The finished save must not clear the guide now. The gate checks the view after the save and
  // leaves the guide alone in the viewer.
  expect(currentHub()).toMatchObject({ view: 'viewer', currentGuide: { id: 'a' } });
});

describe('an account that is refused', () => {
  const minutes = (count: number) => vi.advanceTimersByTimeAsync(count * 60_000);

  test.each([
    ['Account Deleted', undefined],
    ['Account Disabled', testAccount('anna', { isDisabled: true })],
  ])('is told "%s", and signed out without a question about texts', async (title, document) => {
    await type();
    outside.getSettings.mockImplementation(async () => document);
    // 1.9 minutes are 114 seconds, just short of the 120-second interval. The next 0.2 minutes
    // bring it to 126 and past the first check.
    await minutes(1.9);
    expect(currentModal()).toBeUndefined();
    await minutes(0.2);
    expect(currentModal()).toMatchObject({ title, showCancelButton: false, comesByItself: true });
    await press('onConfirm');
    expect(saved()).toBe('typed');
    // One press was enough: no further question about the typed text has followed.
    expect([currentHub().view, currentModal()]).toEqual(['auth', undefined]);
  });

  test('a deleted one is signed out at once, and reads why on the sign-in screen', async () => {
    await type();
    // Here the session ends 5 ms after the logout call has resolved. The message must outlast the
    // lock, which closes all modals.
    outside.logoutUser.mockImplementation(async () => void setTimeout(beginSession, 5, null));
    void signOutDeletedAccount();
    await settled();
    expect([currentHub().view, saved()]).toEqual(['auth', 'typed']);
    expect(currentModal()).toMatchObject({ title: 'Account Deleted' });
  });

  test('its message comes back after another question has covered it', async () => {
    outside.getSettings.mockImplementation(async () => undefined);
    await minutes(2);
    const closed = closeWindow();
    // Only 10 ms pass here, so the message returns by itself and not through the next check, which
    // is two minutes away.
    await press('onCancel');
    await closed;
    expect(currentModal()?.title).toBe('Account Deleted');
  });

  test('an unreachable cloud does not count as a refusal', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    outside.getSettings.mockRejectedValue(new Error('offline'));
    // Five minutes cover two checks, at two and at four minutes, and both fail.
    await minutes(5);
    expect([currentHub().view, currentModal()]).toEqual(['library', undefined]);
  });
});

test('a new guide that was chosen in the tray opens the chooser once the list shows', async () => {
  expect(heardAtOnce).toBe(false);
  // Calls the callback that was registered last, as a click in the tray menu would.
  onTrayAction.mock.lastCall?.[0]('new');
  await settled();
  expect(currentHub().dialogs).toMatchObject([{ name: 'creator' }]);
});

test('a new guide that was chosen in the tray takes the place of the settings, unless they are not saved', async () => {
  openDialog('settings', {});
  onTrayAction.mock.lastCall?.[0]('new');
  await settled();
  expect(currentHub().dialogs).toMatchObject([{ name: 'creator' }]);

  openDialog('settings', {});
  // The report would outlive the test, so it is withdrawn at the end even if an expectation fails.
  onTestFinished(reportUnsavedSettings(() => true));
  onTrayAction.mock.lastCall?.[0]('new');
  await settled();
  await press('onCancel');
  expect(currentHub().dialogs.at(-1)).toMatchObject({ name: 'settings' });
});

test('a new guide that was chosen in the tray while a box is open saves and closes the box', async () => {
  await type();
  onTrayAction.mock.lastCall?.[0]('new');
  await settled();
  await press('onConfirm');
  expect(saved()).toBe('typed');
  expect(currentHub()).toMatchObject({ dialogs: [{ name: 'creator' }], editingStepId: undefined });
});

describe('signing out', () => {
  test('resets the stores of all areas', async () => {
    // The store is created in the test itself, which shows that being made by `createUserStore` is
    // enough to be reset on sign-out.
    const store = createUserStore({ query: '' });
    store.setState({ query: 'secret' });
    await handleLogout();
    expect(store.getState()).toEqual({ query: '' });
  });

  test('asks about a typed text first', async () => {
    await type();
    // Not awaited, since the logout does not finish before the question is answered.
    void handleLogout();
    await settled();
    expect(currentModal()?.title).toBe('Unsaved changes');
    // Closing the question without an answer counts as staying: the viewer and the text remain.
    closeAllModals();
    await settled();
    expect(currentHub()).toMatchObject({ view: 'viewer', editStepTitle: 'typed' });
  });

  test('works when the cloud does not answer', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    // This mock also leaves the session as it is, so the sign-in screen cannot come from the
    // cloud's side.
    outside.logoutUser.mockRejectedValue(new Error('offline'));
    await handleLogout();
    expect(currentHub()).toMatchObject({ view: 'auth', guides: [] });
  });
});

describe('closing the window', () => {
  test('a second request replaces the first question', async () => {
    const first = closeWindow();
    void closeWindow();
    // The first call must settle when its question is replaced, or this await would hang.
    await first;
    await press('onCancel');
    expect(currentModal()).toBeUndefined();
  });

  test('saves a typed text, and waits until it is on disk', async () => {
    await type();
    void closeWindow();
    await settled();
    // Slowed down only now, so that the save after the confirmation is the one that takes 500 ms.
    disk.work = () => new Promise((resolve) => setTimeout(resolve, 500));
    await press('onConfirm');
    // `press` has advanced the clock by just 10 ms, so the write is still under way.
    expect(outside.desktop.forceWindowClose).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(500);
    expect(outside.desktop.forceWindowClose).toHaveBeenCalled();
    expect(saved()).toBe('typed');
  });

  // Both cases get about one second after the confirmation. The save of 300 ms ends within it; the
  // one of 60,000 ms does not, and the window must close all the same.
  test.each([
    ['until it is saved', 300],
    ['not for long if the cloud does not answer', 60_000],
  ])('waits for a template that was just edited, %s', async (_how, duration) => {
    await type();
    outside.updateTemplate.mockImplementationOnce(
      () => new Promise((resolve) => setTimeout(resolve, duration)),
    );
    void closeWindow();
    await settled();
    // The text of a header is reported only when the question takes the focus.
    const template = readTemplate('template', { name: 'Before' }, '');
    scheduleSave({ ...template, name: 'Edited' }, template);
    await press('onConfirm');
    // The scheduled save has already started, so confirming does not wait for the autosave's own
    // time.
    expect(outside.updateTemplate.mock.lastCall?.[1]).toMatchObject({ name: 'Edited' });
    expect(outside.desktop.forceWindowClose).not.toHaveBeenCalled();
    // Text typed while the template is being saved must reach the disk too, so the guide has to be
    // saved after that wait.
    changeHub({ editStepTitle: 'typed meanwhile' });
    await vi.advanceTimersByTimeAsync(1000);
    expect(outside.desktop.forceWindowClose).toHaveBeenCalled();
    expect(saved()).toBe('typed meanwhile');
  });

  test('does not happen when the guide cannot be saved and the user stays', async () => {
    await type();
    disk.work = () => Promise.reject(new Error('Disk full'));
    void closeWindow();
    await press('onConfirm');
    expect(currentModal()?.title).toBe('Could not save last changes.');
    // This dismisses the second question, about the failed save, and the window stays open.
    closeAllModals();
    await settled();
    expect(outside.desktop.forceWindowClose).not.toHaveBeenCalled();
    expect(currentHub()).toMatchObject({ view: 'viewer', editStepTitle: 'typed' });
  });

  test('reports that the user stays, but not for a question that was replaced', async () => {
    const replaced = closeWindow();
    void closeWindow();
    await replaced;
    // Being replaced is not an answer; the desktop hears of a cancel only once the last question
    // is declined.
    expect(outside.desktop.cancelWindowClose).not.toHaveBeenCalled();
    await press('onCancel');
    expect(outside.desktop.cancelWindowClose).toHaveBeenCalledOnce();
  });

  test('warns of running work, also of a user who has signed out', async () => {
    const job = startTestJob('Publishing');
    // The job was started under anna, but closing the window as ben would cut it short just the
    // same.
    await signIn('ben');
    void closeWindow();
    expect(currentModal()?.message).toContain('will be left unfinished');
    await job.finish();
    void closeWindow();
    expect(currentModal()?.message).toBe('Are you sure you want to close the application?');
  });

  test('says what a blur that is cut short leaves readable', async () => {
    const blurring = startTestJob('Blur', { hidesInGuide: 'a' });
    void closeWindow();
    // The pattern is tied to the end of the text, so no general warning about unfinished work may
    // follow.
    expect(currentModal()?.message).toMatch(/keep showing what you wanted to hide\.$/);
    const publishing = startTestJob('Publishing');
    void closeWindow();
    // With both jobs running the warning about the blur comes first, and the general one follows
    // as its own paragraph.
    expect(currentModal()?.message).toMatch(/wanted to hide\.\n\n.*left unfinished\.$/);
    // Both jobs are ended, so that later tests do not find them running.
    await Promise.all([blurring.finish(), publishing.finish()]);
  });

  test('warns of an exported video that was not saved, until it is', () => {
    // The entry belongs to ben while anna is signed in, and the warning appears nevertheless.
    const id = addNotification({ title: 'Exported', holdsUnsavedVideo: true }, 'ben');
    void closeWindow();
    expect(currentModal()?.message).toContain('videos that were not saved will be lost');
    updateNotification(id, { holdsUnsavedVideo: false });
    void closeWindow();
    expect(currentModal()?.message).toBe('Are you sure you want to close the application?');
  });

  test('warns of a dictation, until its words are in the text', async () => {
    await type();
    // An entry in the hub is all that the warning looks for; nothing is really recorded.
    changeHub({ dictation: { discard: vi.fn() } });
    void closeWindow();
    expect(currentModal()?.message).toContain('dictation will be lost');
    changeHub({ dictation: undefined });
    void closeWindow();
    expect(currentModal()?.message).toBe('Are you sure you want to close the application?');
  });

  test('warns that the image editor is not saved', () => {
    changeHub({ dialogs: [{ id: 1, name: 'imageEditor', props: {}, guideId: 'a' }] });
    void closeWindow();
    expect(currentModal()?.message).toContain('image editor will be lost');
  });

  test('warns that the settings are not saved, while they are open', () => {
    const endReport = reportUnsavedSettings(() => true);
    void closeWindow();
    expect(currentModal()?.message).toContain('settings will be lost');
    // Once the report is withdrawn, the plain question is back.
    endReport();
    void closeWindow();
    expect(currentModal()?.message).toBe('Are you sure you want to close the application?');
  });

  test('deletes a running recording first, and says so', async () => {
    // All three mocks write to one list, which proves the order: the recording is cancelled, then
    // its data is removed, and the window closes last.
    const events: string[] = [];
    outside.desktop.cancelRecording.mockImplementationOnce(() => void events.push('cancelled'));
    outside.desktop.forceWindowClose.mockImplementationOnce(() => void events.push('closed'));
    recordings.removeRecording.mockImplementationOnce(async (id) => void events.push(id));
    void closeWindow({ isRecording: true });
    expect(currentModal()).toMatchObject({
      isDestructive: true,
      message: expect.stringContaining('discard the recording'),
    });
    await press('onConfirm');
    expect(events).toEqual(['cancelled', 'running', 'closed']);
  });

  test('does not ask about a finished recording, which is on disk', () => {
    // `holdsOnlyCopy` alone gives no warning, in contrast to `holdsUnsavedVideo` above.
    addNotification({ title: 'Waiting', holdsOnlyCopy: true }, 'ben');
    void closeWindow();
    expect(currentModal()?.message).toBe('Are you sure you want to close the application?');
  });
});
