/*
 * Tests the life of a job through the hub, without rendering: how it is cancelled, fails, holds
 * the front, and leaves or updates its notification. Guides live in a memory store and the cloud
 * and desktop modules are mocked, while the hub, session and notification code is real. Each test
 * begins signed in as one user with two guides on disk. Test jobs are ended by hand with `finish`
 * or `fail`, whose outcome is compared with the hub and the list of titles.
 */
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';

// Hoisted above the imports, because the language has to be in place while the imported modules
// load.
vi.hoisted(() => vi.stubGlobal('navigator', { language: 'en' }));
vi.mock('#page/guides/store', () => import('#page/guides/testing/memory-store'));
vi.mock('#page/outside/cloud/logs/logs');
/**
 * Hoisted as well, since the mock factories below refer to it and run before ordinary constants
 * are set. One object serves both modules: one takes `logoutUser` from it, the other `desktop`.
 */
const outside = vi.hoisted(() => ({
  logoutUser: vi.fn(async () => {}),
  desktop: { cancelWindowClose: vi.fn(), openExternal: vi.fn() },
}));
vi.mock('#page/outside/cloud/accounts/accounts', () => outside);
vi.mock('#page/outside/cloud/accounts/user-documents', () => ({
  getSettings: async () => undefined,
}));
vi.mock('#page/outside/desktop', () => outside);

import { messageOf } from '#model/errors';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { openGuideAction } from '#page/guides/notification-action';
import { handleViewGuide } from '#page/guides/open-guide';
import { emptyDisk } from '#page/guides/testing/memory-store';
import { openLinkAction, retryAction } from '#page/hub/jobs/actions';
import { findJob, hideJob } from '#page/hub/jobs/display';
import {
  addNotification,
  ownNotifications,
  updateNotification,
} from '#page/hub/jobs/notifications';
import {
  handleClearNotifications,
  handleNotificationClick,
  handleToggleNotificationsPanel,
} from '#page/hub/jobs/panel';
import { initialJobsState } from '#page/hub/jobs/state';
import { setTopNotification } from '#page/hub/messages';
import {
  activeFolderId,
  maintainNewGuideDefaults,
  setLibraryActiveFilter,
  setSelectedLanguage,
} from '#page/hub/new-guide-defaults';
import { changeHub, currentHub } from '#page/hub/store';
import { startTestJob } from '#page/hub/testing/jobs';
import { resetOutsideView, setView } from '#page/hub/views';
import { beginSession } from '#page/session/session';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { answerModal } from '#page/ui/testing/modals';
import { languageLoaded, setLanguage } from '#page/ui/text/translation';
import { closeWindow } from '../closing';
import { guardSignIn } from '../account/sign-in-gate';
import { handleLogout } from '../account/sign-out';

const generation = { display: { kind: 'generation' } } as const;
const pdf = { display: { kind: 'export', format: 'pdf' } } as const;

/**
 * Read anew on each call, as the hub's state changes during a test. The newest entry comes first,
 * and an update leaves an entry in its place.
 */
const titles = () => ownNotifications().map((entry) => entry.title);
const front = () => findJob(currentHub().frontJobId);

/**
 * Throws with the title, so that a missing entry is reported by name and not as a failed access to
 * undefined.
 */
function entryOf(title: string) {
  const entry = ownNotifications().find((candidate) => candidate.title === title);
  if (!entry) throw new Error(`No notification is titled "${title}".`);
  return entry;
}

/**
 * Ends the current session before the next one begins, and waits for the hub to follow each time.
 * Without the first wait the new user could start with the previous user's guide still open;
 * without the second, a test could begin before the library is shown. The short interval keeps
 * these waits brief.
 */
async function signIn(name: string) {
  beginSession(null);
  await expect.poll(() => currentHub().currentGuide, { interval: 1 }).toBeFalsy();
  pretendSignIn(name);
  await expect.poll(() => currentHub().view, { interval: 1 }).toBe('library');
}

// Both are set up once for the whole run, before the first `signIn`, and not again for each test.
guardSignIn();
maintainNewGuideDefaults();

beforeEach(async () => {
  // Many tests make jobs fail on purpose, so the errors logged for them are kept out of the
  // output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // Signing out has to end the session here, because the mocked account module does nothing by
  // itself.
  outside.logoutUser.mockImplementation(async () => beginSession(null));
  // These are the guides that `handleViewGuide` can open. The id `gone`, used further down, is
  // left out on purpose.
  emptyDisk(sampleGuide({ id: 'a' }), sampleGuide({ id: 'b' }));
  // Jobs and entries of the previous test are dropped before the sign-in, so they cannot show up
  // for the new session.
  changeHub(initialJobsState);
  await signIn('anna');
});

describe('cancelling', () => {
  // The video started last with a card, so it is the one that `front` finds. Its signal stays
  // aborted after another job starts, and a later `commit` throws.
  test('stops only the job on the card, and a new job does not revive it', async () => {
    const guide = startTestJob('Guide', generation);
    const video = startTestJob('Video', { ...pdf, cancelled: { title: 'Video: cancelled' } });
    front()?.cancel();
    const later = startTestJob('Later');
    expect([guide, video, later].map((job) => job.signal.aborted)).toEqual([false, true, false]);
    expect(() => video.commit()).toThrow(expect.objectContaining({ name: 'AbortError' }));

    // A cancelled job can no longer change its entry, so this title must not appear. The entry
    // remains because the job has a text for `cancelled`, and its place between the others shows
    // that updates do not reorder the list.
    video.notify({ title: 'Still drawing' });
    expect(await video.finish()).toMatchObject({ status: 'cancelled' });
    expect(await guide.finish()).toMatchObject({ status: 'completed', result: 'done' });
    expect(titles()).toEqual(['Later', 'Video: cancelled', 'Guide: done']);
    expect(entryOf('Video: cancelled').status).toBe('error');
  });

  // Without a `cancelled` text the entry goes away with the job. An error that arrives afterwards
  // counts as part of the cancellation and adds nothing to the list.
  test('removes the entry at once, and a later error is not reported', async () => {
    const job = startTestJob('Guide', generation);
    front()?.cancel();
    expect(currentHub()).toMatchObject({ view: 'library', jobs: [], notifications: [] });
    expect(await job.fail()).toMatchObject({ status: 'cancelled' });
    expect(titles()).toEqual([]);
  });

  test('only closes the card after a commit', async () => {
    const job = startTestJob('PDF', pdf);
    // From here on the result stands. Cancelling takes the card away but leaves the signal alone,
    // and the job still ends as completed, in the background.
    job.commit();
    front()?.cancel();
    expect(front()).toBeUndefined();
    expect(job.signal.aborted).toBe(false);
    expect(await job.finish()).toMatchObject({ status: 'completed', wasInFront: false });
    expect(titles()).toEqual(['PDF: done']);
  });

  test('an abort that nobody asked for is a failure', async () => {
    // The error's name alone does not make this a cancellation: the job's own signal was not
    // aborted, so it has to be reported as a failure.
    const outcome = await startTestJob('Guide').fail(new DOMException('Disk full', 'AbortError'));
    expect(outcome.status).toBe('failed');
    expect(entryOf('Guide: failed').status).toBe('error');
  });
});

describe('when a full disk has closed the databases', () => {
  // "Soon" ends while the flag is set and keeps its normal result. "Waiting" was running before
  // the flag and "Later" started under it; both are still unfinished when ten seconds have passed,
  // so both fail and have their signals aborted.
  test('a job that ends soon is left alone; others fail, and are told to stop', async () => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    const failed = (cause: unknown) => ({ title: messageOf(cause) });
    // `failed` uses the cause as the title, so the list reveals why each job ended.
    const [soon, waiting] = ['Soon', 'Waiting'].map((title) => startTestJob(title, { failed }));
    changeHub({ hasClosedMedia: true });
    const later = startTestJob('Later', { failed });
    await soon?.finish();
    // Clearing the flag before the time is up must not spare the jobs that are already affected.
    changeHub({ hasClosedMedia: false });
    await vi.advanceTimersByTimeAsync(10_000);
    const reason = 'There is no room left on the disk.';
    expect(titles()).toEqual([reason, reason, 'Soon: done']);
    const isAborted = [soon, waiting, later].map((job) => job?.signal.aborted);
    expect(isAborted).toEqual([false, true, true]);

    // A job started after the flag was cleared is not touched, even a minute later.
    const next = startTestJob('Next');
    await vi.advanceTimersByTimeAsync(60_000);
    expect(await next.finish()).toMatchObject({ status: 'completed' });
  });
});

describe('cards', () => {
  test('each entry brings back its own job, and a job that ends closes only its own card', async () => {
    const guide = startTestJob('Guide', generation);
    guide.report({ status: 'Reading', progress: { current: 3, total: 10 } });
    // The second card takes the front, and the view leaves the generation, which runs on behind
    // it.
    const document = startTestJob('PDF', pdf);
    document.report({ status: 'Translating' });
    expect(currentHub().view).toBe('library');

    // Brings the generation back with the status and progress it had reported before. The PDF then
    // fails in the background and must not close this card; the guide's own failure does, and
    // leads to the library.
    await handleNotificationClick(entryOf('Guide'));
    expect(await document.fail()).toMatchObject({ status: 'failed', wasInFront: false });
    expect(currentHub().view).toBe('generating');
    expect(front()).toMatchObject({ status: 'Reading', progress: { current: 3 } });
    expect(await guide.fail()).toMatchObject({ status: 'failed', wasInFront: true });
    expect(currentHub().view).toBe('library');
  });

  // The failed generation and the hidden upload add no error at the top. Just the upload that
  // fails in front does, as its card would otherwise vanish without a word. Starting the next
  // upload removes that error.
  test('a failed transfer shows in place of its card, until the next attempt', async () => {
    const upload = { display: { kind: 'cloud', title: 'Upload', message: '' } } as const;
    const errors = () => currentHub().topErrors.map(({ message }) => message);
    await startTestJob('Guide', generation).fail();
    const inBackground = startTestJob('Upload', upload);
    hideJob(front()?.id ?? '');
    await inBackground.fail();
    expect(errors()).toEqual([]);
    await startTestJob('Upload', upload).fail();
    expect(errors()).toEqual(['Upload: failed']);
    startTestJob('Upload', upload);
    expect(errors()).toEqual([]);
  });

  // Opening a guide takes the view away from the generation without hiding it explicitly. When the
  // job fails afterwards it must count as in the background, or it would pull the user out of the
  // editor.
  test('a generation whose view was taken ends in the background and leaves the editor alone', async () => {
    const job = startTestJob('Guide', generation);
    await handleViewGuide({ id: 'a' });
    expect(await job.fail()).toMatchObject({ wasInFront: false });
    expect(currentHub()).toMatchObject({ view: 'viewer', currentGuide: { id: 'a' } });
  });

  test("closing a generation's card does not reveal another user's unsaved guide", async () => {
    const job = startTestJob('Guide', generation);
    // The open guide belongs to someone other than the signed-in user, so closing the card has to
    // fall back to the library and not to this guide.
    changeHub({ currentGuide: sampleGuide({ userId: 'ben' }) });
    await job.fail();
    expect(currentHub().view).toBe('library');
  });

  test('a top message follows the status, and its job removes no other message', async () => {
    const blur = startTestJob('Blur', { display: { kind: 'message' } });
    blur.report({ status: '2 of 9' });
    expect(currentHub().topNotification).toMatchObject({ message: '2 of 9', persistent: true });
    await blur.finish();
    expect(currentHub().topNotification).toBeUndefined();

    // The copied message replaces that of the crop. When the crop ends, it has to notice that the
    // message shown is no longer its own and leave it there.
    const crop = startTestJob('Crop', { display: { kind: 'message' } });
    setTopNotification({ message: 'Copied', type: 'success' });
    await crop.finish();
    expect(currentHub().topNotification?.message).toBe('Copied');
  });
});

describe('the list', () => {
  test('an update makes an entry unread again, unless it says otherwise; progress does not', async () => {
    const job = startTestJob('Guide', { message: 'Starting' });
    const other = addNotification({ title: 'Other' });
    handleToggleNotificationsPanel();
    // The array itself is kept for comparison. `toBe` demands the same reference after a report,
    // so progress does not disturb whoever follows the list.
    const { notifications } = currentHub();
    job.report({ status: 'Reading' });
    expect(currentHub().notifications).toBe(notifications);

    // Finishing makes the entry unread although the panel is open, and it clears the starting
    // message. The other entry is updated with `read: true` and therefore stays read.
    await job.finish();
    updateNotification(other, { message: 'Seen', read: true });
    expect(ownNotifications()).toMatchObject([
      { title: 'Other', read: true },
      { title: 'Guide: done', status: 'completed', message: undefined, read: false },
    ]);
  });

  // The error is thrown while the final entry is being described. The job must still leave the
  // list, and its entry turns into an error instead of processing for good.
  test('a job whose outcome cannot be described still ends', async () => {
    const completed = () => {
      throw new Error('No such text');
    };
    await startTestJob('PDF', { ...pdf, completed }).finish();
    expect(currentHub()).toMatchObject({ jobs: [], notifications: [{ status: 'error' }] });
  });

  // Clearing removes the entry of a running job but not the job. Its completion then finds no
  // entry to update and must not add a new one.
  test('"Clear All" ends no job, and a cleared entry does not come back', async () => {
    const job = startTestJob('PDF', pdf);
    await handleClearNotifications();
    expect(job.signal.aborted).toBe(false);
    expect(await job.finish()).toMatchObject({ status: 'completed' });
    expect(titles()).toEqual([]);
  });

  // A link and a retry close the panel, while a download leaves it open.
  test.each([
    ['a link', openLinkAction('https://example.org'), false],
    ['a retry', retryAction(() => {}), false],
    ['a download', { kind: 'download', run() {} } as const, true],
  ])('a click on %s runs it once', async (_what, action, staysOpen) => {
    // The spy is set on the action object before it goes into the entry, so the click reaches the
    // spied function.
    const run = vi.spyOn(action, 'run');
    addNotification({ title: 'Entry', action });
    handleToggleNotificationsPanel();
    await handleNotificationClick(entryOf('Entry'));
    expect(run).toHaveBeenCalledOnce();
    expect(currentHub().isNotificationsPanelOpen).toBe(staysOpen);
  });

  // Guide `a` is open at the start, so the rows cover the same guide, another one on disk, and one
  // that is gone. In the last case the open guide stays, and so does the panel.
  test.each([
    ['open', 'a', { currentGuide: { id: 'a' }, isNotificationsPanelOpen: false }],
    ['closed', 'b', { currentGuide: { id: 'b' }, isNotificationsPanelOpen: false }],
    ['deleted', 'gone', { currentGuide: { id: 'a' }, isNotificationsPanelOpen: true }],
  ])('a click on the result for a guide that is %s', async (_state, id, expected) => {
    await handleViewGuide({ id: 'a' });
    addNotification({ title: 'Ready', action: openGuideAction(id) });
    handleToggleNotificationsPanel();
    await handleNotificationClick(entryOf('Ready'));
    expect(currentHub()).toMatchObject({ view: 'viewer', ...expected });
  });
});

// A job goes on after its user has signed out, but stays tied to that user. Neither `show` nor a
// new status may put it in front of the next user, and its outcome says that the owner is absent.
test('the next user sees nothing of a job, and its entry returns with its own user', async () => {
  const job = startTestJob('PDF', pdf);
  const blur = startTestJob('Blur', { display: { kind: 'message' } });
  await signIn('ben');
  job.show();
  blur.report({ status: '2 of 9' });
  expect(currentHub()).toMatchObject({ frontJobId: undefined, topNotification: undefined });
  expect(await job.finish()).toMatchObject({ wasInFront: false, isOwnerPresent: false });
  expect(job.userId).toBe('anna');
  expect(titles()).toEqual([]);

  // The second user clears a list of their own, which must not touch the entries of the first.
  // Those are back after the next sign-in, with the finished one unread.
  handleToggleNotificationsPanel();
  await handleClearNotifications();
  await signIn('anna');
  expect(ownNotifications()).toMatchObject([
    { title: 'Blur' },
    { title: 'PDF: done', read: false },
  ]);
});

describe('the only copy of a recording', () => {
  // Starts the job and hides its card at once, so that it runs in the background. An entry shares
  // its id with its job, which is why the entry's id can be used to hide it.
  function startRecordingJob() {
    const failed = () => ({ title: 'Try again', action: retryAction(() => {}) });
    const job = startTestJob('Recording', { ...generation, holdsOnlyCopy: true, failed });
    hideJob(entryOf('Recording').id);
    return job;
  }

  test('survives "Clear All" while its job runs, and after a failure is cleared only on request', async () => {
    const job = startRecordingJob();
    // No question is answered here: the recording is still held by the running job, so clearing
    // goes ahead without asking.
    await handleClearNotifications();
    await job.fail();
    // Clearing waits for the answer, so the two have to run side by side; awaiting the first alone
    // would never end. Cancelling keeps the entry, confirming removes it.
    await Promise.all([handleClearNotifications(), answerModal('cancel')]);
    expect(titles()).toEqual(['Try again']);
    await Promise.all([handleClearNotifications(), answerModal('confirm')]);
    expect(titles()).toEqual([]);
  });

  // Signing out gets no answer from the test, so it must not ask. Closing the window does ask, but
  // the question must not be marked as destructive.
  test('is on disk too, so neither signing out nor closing warns of a loss', async () => {
    await startRecordingJob().fail();
    await handleLogout();
    expect(currentHub().view).toBe('auth');
    await signIn('ben');
    const [, question] = await Promise.all([closeWindow(), answerModal('cancel')]);
    expect(question).toMatchObject({ isDestructive: false });
  });
});

describe('an exported video that is not saved', () => {
  const unsaved = { holdsUnsavedVideo: true };
  const video = {
    display: { kind: 'export', format: 'video' },
    completed: () => ({ title: 'Ready', ...unsaved }),
  } as const;

  // The question concerns the older entry. The video becomes ready while it is open, and the
  // answer must not reach an entry that was not part of what was asked about.
  test('survives "Clear All" while it is made, also if it is ready before the question is answered', async () => {
    const job = startTestJob('Video', video);
    addNotification({ title: 'Older', ...unsaved });
    // Not awaited yet, so that the job can finish between the question and its answer.
    const cleared = handleClearNotifications();
    await job.finish();
    await answerModal('confirm');
    await cleared;
    expect(titles()).toEqual(['Ready']);
  });

  // Refusing keeps the whole list, including the saved entry that needs no question. Cancelling
  // and dismissing both count as a refusal.
  test('is cleared only on request, with one question if a recording is lost, too', async () => {
    addNotification({ title: 'Ready', ...unsaved });
    addNotification({ title: 'Saved' });
    const [, question] = await Promise.all([handleClearNotifications(), answerModal('cancel')]);
    expect(question.message).toBe('Exported videos that were not saved will be lost.');
    // With both kinds of loss in the list, a single question names them one after the other, the
    // recording first, with a blank line between.
    addNotification({ title: 'Try again', holdsOnlyCopy: true });
    const [, both] = await Promise.all([handleClearNotifications(), answerModal('dismiss')]);
    expect(both.message).toMatch(/^A recording .*\n\nExported videos/);
    expect(titles()).toEqual(['Try again', 'Saved', 'Ready']);
    await Promise.all([handleClearNotifications(), answerModal('confirm')]);
    expect(titles()).toEqual([]);
  });
});

// The interface language sets the default until one is chosen: English gives `en-GB` and Basque
// gives `es-ES`. The explicit choice of French does not outlast the change of user.
test('new guides follow the interface language and the shown folder, until a sign-out', async () => {
  expect(currentHub().selectedLanguage).toBe('en-GB');
  setLanguage('eu');
  // The new language is loaded asynchronously, so the default may be read only after this.
  await languageLoaded();
  expect(currentHub().selectedLanguage).toBe('es-ES');
  setLanguage('en');

  setSelectedLanguage('fr-FR');
  // A tag is not a folder, so new guides get none. A chosen folder, on the other hand, still
  // applies after a guide has been opened from it.
  setLibraryActiveFilter({ type: 'tag', id: 'printing' });
  expect(activeFolderId()).toBeNull();
  setLibraryActiveFilter({ type: 'folder', id: 'folder_1' });
  await handleViewGuide({ id: 'a' });
  expect(activeFolderId()).toBe('folder_1');

  await signIn('ben');
  expect([currentHub().selectedLanguage, activeFolderId()]).toEqual(['en-GB', null]);
});

// The library is the current view at the start. Going to `loading` leaves it and resets once;
// coming back must not add a second call. The subscription is ended before the check, so it does
// not last beyond the test.
test('an area is reset when its view is left, and not when it is entered', () => {
  const reset = vi.fn();
  const unsubscribe = resetOutsideView('library', reset);
  setView('loading');
  setView('library');
  unsubscribe();
  expect(reset).toHaveBeenCalledOnce();
});
