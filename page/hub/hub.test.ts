import { beforeEach, expect, test, vi } from 'vitest';
import { setError, setTopNotification } from './messages';
import type { View } from './state';
import { changeHub, currentHub, initialHub } from './store';
import { setView } from './views';

beforeEach(() => {
  vi.useFakeTimers();
  changeHub({ ...initialHub, isFullyAuthenticated: true });
  return () => void vi.useRealTimers();
});

test('the place before is one that can be returned to', () => {
  const views: View[] = ['library', 'loading', 'viewer', 'generating', 'error', 'library'];
  const places = views.map((view) => {
    setView(view);
    return currentHub().previousView;
  });
  expect(places).toEqual(['auth', 'library', 'library', 'viewer', 'viewer', 'viewer']);
});

test('only the sign-in screen shows to whoever may not use the program', () => {
  changeHub({ isFullyAuthenticated: false });
  setView('library');
  expect(currentHub().view).toBe('auth');
});

test('a message goes after four seconds of its own, unless it is to stay', () => {
  const shown = () => currentHub().topNotification?.message;
  setTopNotification({ message: 'first', type: 'info' });
  vi.advanceTimersByTime(3000);
  setTopNotification({ message: 'second', type: 'success' });
  vi.advanceTimersByTime(3999);
  expect(shown()).toBe('second');
  vi.advanceTimersByTime(1);
  expect(shown()).toBeUndefined();
  setTopNotification({ message: 'working', type: 'processing', persistent: true });
  vi.advanceTimersByTime(60_000);
  expect(shown()).toBe('working');
});

test('an error shows in its view, or else as a message', () => {
  setError('Not saved.', new Error('Disk full'));
  expect(currentHub()).toMatchObject({
    view: 'loading',
    topNotification: { message: 'Not saved. Disk full', type: 'error' },
  });
  setTopNotification(undefined);
  setError('Not read.', 'why', 'error');
  expect(currentHub()).toMatchObject({
    view: 'error',
    error: { title: 'Not read.', details: 'why' },
    topNotification: undefined,
  });
});
