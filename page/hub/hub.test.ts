/*
 * Drives the hub through its setters for views, messages, errors and notifications, and reads the
 * outcome back from `currentHub()`. All tests share that one hub, so its state is reset before
 * each of them. Time is faked, which lets a test step through the seconds of a message's life
 * without waiting. The expected wording of network errors comes from the English locale file, so
 * rewording it there breaks nothing here.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import en from '#locales/en.json';
import { currentModal, showAlert } from '#page/ui/overlays/modals';
import { addNotification, updateNotification } from './jobs/notifications';
import { setError, setTopNotification, showErrorView } from './messages';
import type { View } from './state';
import { changeHub, currentHub, initialHub } from './store';
import { setView } from './views';

beforeEach(() => {
  vi.useFakeTimers();
  // Admission has to be set here, since without it `setView` leads to the sign-in screen whatever
  // view is asked for.
  changeHub({ ...initialHub, isFullyAuthenticated: true });
  // Vitest runs the returned function after each test.
  return () => void vi.useRealTimers();
});

test('previousView is always a view that can be returned to', () => {
  const views: View[] = ['library', 'loading', 'viewer', 'generating', 'error', 'library'];
  const places = views.map((view) => {
    setView(view);
    return currentHub().previousView;
  });
  // Each entry is `previousView` just after the view at the same position was set. "loading" and
  // "generating" never appear: going from "loading" to "viewer" keeps "library", and "generating"
  // to "error" keeps "viewer".
  expect(places).toEqual(['auth', 'library', 'library', 'viewer', 'viewer', 'viewer']);
});

test('not admitted: every view becomes the sign-in screen', () => {
  changeHub({ isFullyAuthenticated: false });
  setView('library');
  expect(currentHub().view).toBe('auth');
});

test('a message disappears four seconds after it was set, unless it is persistent', () => {
  const shown = () => currentHub().topNotification?.message;
  setTopNotification({ message: 'first', type: 'info' });
  vi.advanceTimersByTime(3000);
  setTopNotification({ message: 'second', type: 'success' });
  // The clock is now at 6999 ms. The first message's four seconds ran out at 4000 and must not
  // have taken the second one along, which was set at 3000 and ends at 7000.
  vi.advanceTimersByTime(3999);
  expect(shown()).toBe('second');
  vi.advanceTimersByTime(1);
  expect(shown()).toBeUndefined();
  setTopNotification({ message: 'working', type: 'processing', persistent: true });
  vi.advanceTimersByTime(60_000);
  expect(shown()).toBe('working');
});

test('an error stays until it is closed, whatever messages and errors follow', () => {
  setError('Not saved.', new Error('Disk full'));
  setTopNotification({ message: 'Exported', type: 'success' });
  setError('Not read', 'Damaged');
  setError('Not read', 'Damaged');
  vi.advanceTimersByTime(60_000);
  // The success message removes no error, and the repeated one is listed once. The cause follows a
  // title that ends in a full stop after a space, and any other title here after a colon.
  expect(currentHub().topErrors.map(({ message }) => message)).toEqual([
    'Not saved. Disk full',
    'Not read: Damaged',
  ]);
});

test('network errors are worded for the user, wherever a failure shows', () => {
  const cause = new Error('net::ERR_CONNECTION_REFUSED');
  const worded = `${en.connection.noAnswer} (ERR_CONNECTION_REFUSED)`;
  setError('Not sent', cause);
  showErrorView('Not loaded', cause);
  // Starts as "processing" and fails later, so the rewording has to happen in the update too, not
  // only when an entry is added as an error.
  const id = addNotification({ status: 'processing', title: 'Sending', message: cause.message });
  updateNotification(id, { status: 'error', message: cause.message });
  addNotification({ status: 'error', title: 'Not saved', message: cause.message });
  showAlert(cause.message);
  expect(currentHub()).toMatchObject({
    topErrors: [{ message: `Not sent: ${worded}` }],
    error: { details: worded },
    notifications: [{ message: worded }, { message: worded }],
  });
  // The alert is read from the modals, as it is not part of the hub's state.
  expect(currentModal()?.message).toBe(worded);
});
