import { messageOf } from '#model/errors';
import type { ErrorRecord } from '#page/ui/Loader';
import type { TopMessage, View } from './state';
import { changeHub, currentHub } from './store';
import { setView } from './views';

const lifetime = 4000;

/** Shows a message under the header, in place of the one there, or takes it away. */
export function setTopNotification(message: Omit<TopMessage, 'key'> | undefined): void {
  const topNotification = message && { ...message, key: Date.now() };
  changeHub({ topNotification });
  if (!topNotification || topNotification.persistent) return;
  setTimeout(() => {
    if (currentHub().topNotification === topNotification) changeHub({ topNotification: undefined });
  }, lifetime);
}

/**
 * Tells the user what went wrong: in the view that is given, and else in a message under the header, which
 * stays until it is closed.
 */
export function setError(title: string, cause: unknown, view?: View): void {
  const error: ErrorRecord = { title, details: messageOf(cause) };
  changeHub({ error });
  if (view) return setView(view);
  const message = [title, error.details].filter(Boolean).join(/[.!?]$/.test(title) ? ' ' : ': ');
  setTopNotification({ message, type: 'error', persistent: true });
}
