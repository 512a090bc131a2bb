/** What the bell and its panel do. */
import { changeHub, currentHub } from '../store';
import { onViewChange } from '../views';
import { findJob, hasCard, showJob } from './display';
import { ownNotifications } from './notifications';
import { confirmClearing } from './only-copies';
import type { AppNotification, RunningJob } from './state';

/** Opening the panel marks the user's entries as read. */
export function handleToggleNotificationsPanel(): void {
  const { isNotificationsPanelOpen, notifications } = currentHub();
  if (isNotificationsPanelOpen) return closeNotificationsPanel();
  const own = new Set(ownNotifications());
  changeHub({
    isNotificationsPanelOpen: true,
    notifications: notifications.map((entry) =>
      own.has(entry) ? { ...entry, read: true } : entry,
    ),
  });
}

export function closeNotificationsPanel(): void {
  if (currentHub().isNotificationsPanelOpen) changeHub({ isNotificationsPanelOpen: false });
}

onViewChange(closeNotificationsPanel);

/**
 * Clears the user's entries and ends no job. The entry of a recording or of an exported video stays while its job runs,
 * and asks first if clearing it would lose that.
 */
export async function handleClearNotifications(): Promise<void> {
  const entries = ownNotifications().filter(({ id }) => !needsEntry(findJob(id)));
  closeNotificationsPanel();
  if (!(await confirmClearing(entries))) return;
  const ids = new Set(entries.map((entry) => entry.id));
  changeHub({ notifications: currentHub().notifications.filter(({ id }) => !ids.has(id)) });
}

/** Whether the entry will be the only way to what the job works on. */
function needsEntry(job: RunningJob | undefined): boolean {
  if (!job) return false;
  const { display, holdsOnlyCopy } = job;
  const format = display.kind === 'export' ? display.format : undefined;
  return holdsOnlyCopy || format === 'video' || format === 'videoOriginal';
}

export function isClickable({ status, action }: AppNotification): boolean {
  return status === 'processing' || action !== undefined;
}

/** Brings back the entry's own job, or runs its action. */
export async function handleNotificationClick({ id, action }: AppNotification): Promise<void> {
  const job = findJob(id);
  if (job) {
    if (hasCard(job)) closeNotificationsPanel();
    return showJob(id);
  }
  if (action?.kind === 'open' || action?.kind === 'retry') closeNotificationsPanel();
  await action?.run();
}
