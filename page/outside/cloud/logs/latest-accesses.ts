import { limit, onSnapshot, orderBy, query, where } from 'firebase/firestore';
import type { AccessLogEntry } from '#model/account/logs';
import type { Unsubscribe } from '../subscribe-with-retry';
import { accessLogs } from './logs';

export type StoredAccess = Omit<AccessLogEntry, 'id'>;

/** Access times are stored, and compared, as ISO 8601 text. */
export type AccessBound = readonly [operator: '>=' | '<=', time: string];

/** Delivers the newest accesses within the bounds, newest first, and again at each change. */
export function watchLatestAccesses(
  bounds: readonly AccessBound[],
  count: number,
  onUpdate: (entries: AccessLogEntry[]) => void,
): Unsubscribe {
  const filters = bounds.map((bound) => where('timestamp', ...bound));
  return onSnapshot(
    query(accessLogs(), ...filters, orderBy('timestamp', 'desc'), limit(count)),
    ({ docs }) =>
      onUpdate(docs.map((entry) => ({ ...(entry.data() as StoredAccess), id: entry.id }))),
    (error) => console.error('Error subscribing to access logs:', error),
  );
}
