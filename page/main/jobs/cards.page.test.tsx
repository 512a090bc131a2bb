/*
 * Renders the job cards and the bell in a real browser and drives them with clicks, keys and
 * reports from test jobs. The tests share one hub, which is reset and signed in before each of
 * them. Most start a job or add a notification, then compare what is on screen with the hub or
 * with the job's abort signal. The last group checks the wording of ages without rendering.
 */
import { Profiler } from 'react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { retryAction } from '#page/hub/jobs/actions';
import { addNotification, pulseBell } from '#page/hub/jobs/notifications';
import { changeHub, currentHub, initialHub } from '#page/hub/store';
import { startTestJob } from '#page/hub/testing/jobs';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { ModalHost } from '#page/ui/overlays/ModalHost';
import '#page/ui/theme.css';
import { currentTranslation } from '#page/ui/text/translation';
import { MainArea } from '../MainArea';
import { Bell } from './Bell';
import { formatTimeAgo } from './TimeAgo';

// The library is reduced to a bare `main`, which gives the first test one element whose survival
// it can follow.
vi.mock('#page/library/Library', () => ({
  Library: () => <main />,
  libraryScrollAreaId: 'library',
}));

// The hub outlives a test, so spreading `initialHub` clears the jobs and notifications left by the
// one before. The flags and the view come after the spread, because they must override it.
beforeEach(() => {
  pretendSignIn('anna');
  changeHub({
    ...initialHub,
    isFullyAuthenticated: true,
    isDataLoadedForCurrentUser: true,
    view: 'library',
  });
});

/**
 * Just the timeouts are faked; animation frames and intervals stay real. The real timers return
 * even if the test fails.
 */
function useFakeTimeouts() {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
}

test('a generation goes to the background and comes back, over a screen that stays mounted', async () => {
  const screen = await render(<MainArea />);
  const button = (name: string) => screen.getByRole('button', { name, exact: true });
  // Kept from before the job starts. If the library were mounted anew, this element would be
  // detached and the last check would fail.
  const library = document.querySelector('main');
  const job = startTestJob('Generating guide: Print', { display: { kind: 'generation' } });
  await button('Continue in background').click();
  await expect.poll(() => currentHub().view).toBe('library');

  // Reported while the card is hidden. The reopened card must show it as its heading, so hiding
  // does not cut the job off from its display.
  job.report({ status: 'Part 2 of 3' });
  await button('Notifications').click();
  await button('Generating guide: Print').click();
  await expect.element(screen.getByRole('heading', { name: 'Part 2 of 3' })).toBeVisible();
  await button('Cancel').click();
  await expect.poll(() => job.signal.aborted).toBe(true);
  await expect.poll(() => currentHub().view).toBe('library');
  expect(library?.isConnected).toBe(true);
});

test('cancelling the generation of a recording asks first, for as long as it runs', async () => {
  const screen = await render(
    <>
      <MainArea />
      <ModalHost />
    </>,
  );
  const press = (name: string) => screen.getByRole('button', { name, exact: true }).click();
  // A locator is resolved when it is used, so it can be defined before the question exists.
  const question = screen.getByRole('alertdialog');
  const start = () =>
    startTestJob('Recording', { display: { kind: 'generation' }, holdsOnlyCopy: true });

  const kept = start();
  await press('Cancel');
  await press('No');
  // The refusal left the job running, so the second press asks again. This time the job finishes
  // while the question is open, and the question has to go away without an answer.
  await press('Cancel');
  await expect.element(question).toHaveTextContent('it will be lost');
  expect(await kept.finish()).toMatchObject({ status: 'completed' });
  await expect.element(question).not.toBeInTheDocument();

  const discarded = start();
  await press('Cancel');
  await press('Yes, discard');
  await expect.poll(() => discarded.signal.aborted).toBe(true);
});

test('the export card names its format, counts slides, and closes only by its buttons', async () => {
  const screen = await render(<MainArea />);
  const job = startTestJob('Video', { display: { kind: 'export', format: 'video' } });
  const card = screen.getByRole('dialog');
  // The pattern allows for anything between the languages, because the card draws an icon there.
  job.report({ status: 'Translating...', languages: { source: 'Galego', target: 'Deutsch' } });
  await expect.element(card).toHaveTextContent(/Translating\.\.\.Galego.*Deutsch/);

  // Undefined values take back the earlier status and languages, which brings the general heading
  // back. A total of 0 must still count as no progress, so the note about the wait appears.
  job.report({ status: undefined, languages: undefined, progress: { current: 0, total: 0 } });
  await expect.element(card).toHaveTextContent('Generating Video Slides...This may take several');
  // Three of five becomes "3 / 4", as the closing slide is taken off the total. The warning
  // appears beside the progress, and the note about the wait goes.
  job.report({ progress: { current: 3, total: 5 }, warning: 'It has no narration.' });
  await expect.element(card).toHaveTextContent('3 / 4 slides');
  await expect.element(card).toHaveTextContent('It has no narration.');
  await expect.element(card).not.toHaveTextContent('This may take');
  const bar = card.getByRole('progressbar').element().firstElementChild as HTMLElement;
  await expect.poll(() => bar.style.width).toBe('79%');

  // Escape must do nothing here: the next step needs the card's button to be still there.
  await userEvent.keyboard('{Escape}');
  await card.getByRole('button', { name: 'Continue in background' }).click();
  await expect.element(card).not.toBeInTheDocument();
  expect(job.signal.aborted).toBe(false);
});

test('the bell counts unread entries, toggles its panel, and retries once', async () => {
  const screen = await render(<Bell />);
  const bell = screen.getByRole('button', { name: 'Notifications' });
  const panel = screen.getByRole('group', { name: 'Notifications' });
  const retry = vi.fn();
  // Nine is the highest number shown as it is; the tenth entry turns it into "9+".
  for (let count = 0; count < 9; count++) addNotification({ title: 'Saved' });
  await expect.element(bell).toHaveAccessibleDescription('9');
  addNotification({ title: 'Failed', status: 'error', action: retryAction(retry) });
  await expect.element(bell).toHaveAccessibleDescription('9+');

  await bell.click();
  await expect.element(bell).not.toHaveAccessibleDescription('9+');
  await bell.click();
  await expect.element(panel).not.toBeInTheDocument();
  // This press must open the panel, as must the later ones. They would close it instead if Retry
  // or "Clear All" had left it open, and the next step would find nothing.
  await bell.click();
  await panel.getByRole('button', { name: 'Retry' }).click();
  expect(retry).toHaveBeenCalledOnce();

  await bell.click();
  await panel.getByRole('button', { name: 'Clear All' }).click();
  await bell.click();
  await expect.element(panel).toHaveTextContent(/^NotificationsYou have no notifications\.$/);
});

test('a pulse lasts three seconds from its first trigger', async () => {
  const screen = await render(<Bell />);
  useFakeTimeouts();
  // Rendering again after the action makes sure that the class is read from the current state.
  async function isPulsingAfter(action: () => unknown) {
    action();
    await screen.rerender(<Bell />);
    return screen.getByRole('button').element().matches('.animate-ring');
  }
  expect(await isPulsingAfter(pulseBell)).toBe(true);
  vi.advanceTimersByTime(2999);
  // The second pulse comes at 2999 ms and must not extend the first. One more millisecond
  // completes the three seconds and the ringing stops; a restarted timer would have kept it going
  // until 5999 ms.
  expect(await isPulsingAfter(pulseBell)).toBe(true);
  expect(await isPulsingAfter(() => vi.advanceTimersByTime(1))).toBe(false);
});

test('progress does not render the bell again', async () => {
  const job = startTestJob('Guide');
  const onRender = vi.fn();
  await render(
    <Profiler id="bell" onRender={onRender}>
      <Bell />
    </Profiler>,
  );
  // Mounting counts as a render, so it is forgotten before the report.
  onRender.mockClear();
  job.report({ progress: { current: 1, total: 9 } });
  // Waiting for a frame gives an unwanted render the time to happen; without it the check could
  // pass too early.
  await new Promise(requestAnimationFrame);
  expect(onRender).not.toHaveBeenCalled();
});

// The pairs 59 and 60, and 3599 and 3600, lie on both sides of a change of unit. The negative
// value stands for a timestamp ahead of the clock.
test.each([
  [-5, 'just now'],
  [59, 'just now'],
  [60, '1m ago'],
  [3599, '59m ago'],
  [3600, '1h ago'],
  [86_400, '1d ago'],
])('an entry that is %i seconds old reads "%s"', (seconds, text) => {
  expect(formatTimeAgo(currentTranslation().t, seconds * 1000)).toBe(text);
});
