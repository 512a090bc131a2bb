/** The list under the bell. Entries outlive a sign-out, and show only to the user they belong to. */
import { currentSession } from '#page/session/session';
import { explainNetworkErrors } from '#page/ui/text/network-failure';
import { changeHub, currentHub, onHubChange } from '../store';
import type { AppNotification, NotificationContent } from './state';

/** Puts an entry first in the list and returns its id. After an `await`, pass the user whose work it tells of. */
export function addNotification(
  content: NotificationContent,
  userId = currentSession().user?.uid ?? '',
): string {
  const entry: AppNotification = {
    ...explained(content),
    id: crypto.randomUUID(),
    userId,
    status: content.status ?? 'completed',
    timestamp: new Date().toISOString(),
    read: content.read ?? false,
  };
  changeHub({ notifications: [entry, ...currentHub().notifications] });
  return entry.id;
}

/** Merges fields into an entry, which becomes unread unless `read` is given. A cleared entry stays gone. */
export function updateNotification(id: string, change: Partial<NotificationContent>): void {
  const { notifications } = currentHub();
  if (!notifications.some((entry) => entry.id === id)) return;
  const update = (entry: AppNotification): AppNotification => ({
    ...entry,
    ...explained(change),
    status: change.status ?? entry.status,
    read: change.read ?? false,
  });
  changeHub({
    notifications: notifications.map((entry) => (entry.id === id ? update(entry) : entry)),
  });
}

/** The message of a failure is its cause. */
function explained<Content extends Partial<NotificationContent>>(content: Content): Content {
  const { status, message } = content;
  if (status !== 'error' || !message) return content;
  return { ...content, message: explainNetworkErrors(message) };
}

export function removeNotification(id: string): void {
  changeHub({ notifications: currentHub().notifications.filter((entry) => entry.id !== id) });
}

/** Calls back once the entry has left the list, for whatever reason. Returns the unsubscribe function. */
export function onNotificationRemoved(id: string, callback: () => void): () => void {
  const unsubscribe = onHubChange(({ notifications }) => {
    if (notifications.some((entry) => entry.id === id)) return;
    unsubscribe();
    callback();
  });
  return unsubscribe;
}

/** The entries of the signed-in user, newest first. */
export function ownNotifications(): readonly AppNotification[] {
  const userId = currentSession().user?.uid;
  return currentHub().notifications.filter((entry) => entry.userId === userId);
}

/** The kit's progress card raises this window event too, when it is sent to the background. */
export const bellPulseEvent = 'trigger-notification-pulse';

/** Draws the eye to the bell, where work that has left the screen can be found. */
export function pulseBell(): void {
  window.dispatchEvent(new Event(bellPulseEvent));
}
