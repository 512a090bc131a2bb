/** Messages and errors under the header, and the error view. */
import { reasonOf } from '#page/ui/text/network-failure';
import type { Recovery, TopError, TopMessage } from './state';
import { changeHub, currentHub } from './store';
import { setView } from './views';

const messageLifetimeMs = 4000;

/** Shows a message under the header in place of the current one, or removes it. Errors of `setError` stay. */
export function setTopNotification(message: Omit<TopMessage, 'key'> | undefined): void {
  const topNotification = message && { ...message, key: Date.now() };
  changeHub({ topNotification });
  if (!topNotification || topNotification.persistent) return;
  setTimeout(() => {
    if (currentHub().topNotification === topNotification) changeHub({ topNotification: undefined });
  }, messageLifetimeMs);
}

/** Shows an error under the header until the user closes it. With a `key`, `dismissError` can remove it too. */
export function setError(title: string, cause: unknown = '', options: { key?: string } = {}): void {
  const separator = /[.!?]$/.test(title) ? ' ' : ': ';
  const message = [title, reasonOf(cause)].filter(Boolean).join(separator);
  const { key = message } = options;
  dismissError(key);
  changeHub({ topErrors: [...currentHub().topErrors, { key, message }] });
}

export function dismissError(key: string): void {
  const { topErrors } = currentHub();
  const remaining = topErrors.filter((error) => error.key !== key);
  if (remaining.length < topErrors.length) changeHub({ topErrors: remaining });
}

/** The errors' texts, oldest first. Operations that failed alike share one. */
export function distinctMessages(errors: readonly TopError[]): readonly string[] {
  const newestFirst = errors.map(({ message }) => message).toReversed();
  return [...new Set(newestFirst)].toReversed();
}

/** Removes the error of every operation that failed with this message. */
export function closeError(message: string): void {
  changeHub({ topErrors: currentHub().topErrors.filter((error) => error.message !== message) });
}

/** Replaces the view with the error card. */
export function showErrorView(title: string, cause: unknown, recovery?: Recovery): void {
  changeHub({ error: { title, details: reasonOf(cause), recovery } });
  setView('error');
}
