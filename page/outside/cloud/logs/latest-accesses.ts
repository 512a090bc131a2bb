import { limit, onSnapshot, orderBy, query, where } from 'firebase/firestore';
import { type AccessLogEntry, readAccessEntry } from '#model/account/logs';
import type { Unsubscribe } from '../subscribe-with-retry';
import { accessLogs } from './logs';

/** Access times are stored, and compared, as ISO 8601 text. */
export type AccessBound = readonly [operator: '>=' | '<=', time: string];

/**
 * Delivers the newest accesses within the bounds, newest first, and again at each change. `isFull` says whether the
 * count was reached, so that there may be older ones.
 */
export function watchLatestAccesses(
  bounds: readonly AccessBound[],
  count: number,
  onUpdate: (entries: AccessLogEntry[], isFull: boolean) => void,
): Unsubscribe {
  const filters = bounds.map((bound) => where('timestamp', ...bound));
  return onSnapshot(
    query(accessLogs(), ...filters, orderBy('timestamp', 'desc'), limit(count)),
    ({ docs }) =>
      onUpdate(
        docs.flatMap((found) => readAccessEntry(found.id, found.data()) ?? []),
        docs.length === count,
      ),
    (error) => console.error('Error subscribing to access logs:', error),
  );
}
