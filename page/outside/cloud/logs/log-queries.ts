/** Reads the usage and access logs, for the administration console. */
import {
  collection,
  getCount,
  getDocs,
  orderBy,
  type Query,
  query,
  Timestamp,
  where,
} from 'firebase/firestore/lite';
import {
  type AccessLogEntry,
  readAccessEntry,
  readUsageEntry,
  type UsageLogEntry,
} from '#model/account/logs';
import { endOfDay, localDay } from '#model/local-days';
import type { Unsubscribe } from '../subscribe-with-retry';
import { getUncachedDb } from '../uncached';
import { type AccessBound, watchLatestAccesses } from './latest-accesses';

/** How many of the newest accesses are watched. Entries never change, so reading the older ones once is enough. */
const WATCHED_ACCESSES = 100;

/** A tenant's usage between two instants, both included. */
export async function getUsageForAdmin(
  adminId: string,
  startDate: Date,
  endDate: Date,
): Promise<UsageLogEntry[]> {
  try {
    return await readTenantUsage(adminId, startDate, endDate);
  } catch (cause) {
    console.error('Error fetching usage logs:', cause);
    throw new Error('Failed to fetch usage data.', { cause });
  }
}

/** The usage of one tenant or of all, between two instants, both included. Empty if it cannot be read. */
export async function getGlobalUsage(
  startDate: Date,
  endDate: Date,
  adminId?: string,
): Promise<UsageLogEntry[]> {
  try {
    if (adminId) return await readTenantUsage(adminId, startDate, endDate);
    return await readUsage(
      query(
        usageLogs(),
        where('timestamp', '>=', Timestamp.fromDate(startDate)),
        where('timestamp', '<=', Timestamp.fromDate(endDate)),
      ),
    );
  } catch (error) {
    console.error('Error fetching global usage logs:', error);
    return [];
  }
}

/** Counts the guides that a tenant ever created, deleted ones included. Zero if they cannot be read. */
export async function getAdminStats(adminId: string): Promise<{ readonly guideCount: number }> {
  try {
    const created = await readUsage(
      query(usageLogs(), where('adminId', '==', adminId), where('action', '==', 'guide_created')),
    );
    return { guideCount: new Set(created.map((entry) => entry.guideId)).size };
  } catch (error) {
    console.error(`Error fetching stats for admin ${adminId}:`, error);
    return { guideCount: 0 };
  }
}

/** Counts a tenant's published guides. Zero if they cannot be read. */
export async function getKbGuideCountForAdmin(adminId: string): Promise<number> {
  try {
    const guides = collection(getUncachedDb(), 'knowledgeBases', adminId, 'guides');
    return (await getCount(guides)).data().count;
  } catch (error) {
    console.error(`Error fetching KB guide count for admin ${adminId}:`, error);
    return 0;
  }
}

/** Delivers all accesses, newest first, and again at each change. The whole local day of `endDate` is included. */
export function subscribeToAccessLogs(
  onUpdate: (entries: AccessLogEntry[]) => void,
  startDate?: Date,
  endDate?: Date,
): Unsubscribe {
  try {
    const bounds: AccessBound[] = [];
    if (startDate) bounds.push(['>=', startDate.toISOString()]);
    if (endDate) bounds.push(['<=', endOfDay(localDay(endDate)).toISOString()]);
    return followAccesses(bounds, onUpdate);
  } catch (error) {
    console.error('Error setting up access logs subscription:', error);
    return () => undefined;
  }
}

function followAccesses(
  bounds: readonly AccessBound[],
  onUpdate: (entries: AccessLogEntry[]) => void,
): Unsubscribe {
  const known = new Map<string, AccessLogEntry>();
  let hasRequestedAll = false;
  let isStopped = false;

  function deliver(entries: readonly AccessLogEntry[]) {
    if (isStopped) return;
    for (const entry of entries) known.set(entry.id, entry);
    onUpdate(
      [...known.values()].toSorted((a, b) => Date.parse(b.timestamp) - Date.parse(a.timestamp)),
    );
  }

  const unsubscribe = watchLatestAccesses(bounds, WATCHED_ACCESSES, (latest, isFull) => {
    const oldest = latest.at(-1);
    // If even the oldest is new, more may have arrived at once than are watched.
    const mayLackOlder = isFull && !(hasRequestedAll && (!oldest || known.has(oldest.id)));
    deliver(latest);
    if (!mayLackOlder) return;
    hasRequestedAll = true;
    readAccesses(bounds).then(deliver, (error) => {
      hasRequestedAll = false;
      console.error('Error fetching access logs:', error);
    });
  });
  return () => {
    isStopped = true;
    unsubscribe();
  };
}

async function readAccesses(bounds: readonly AccessBound[]): Promise<AccessLogEntry[]> {
  const filters = bounds.map((bound) => where('timestamp', ...bound));
  const accesses = collection(getUncachedDb(), 'access_logs');
  const { docs } = await getDocs(query(accesses, ...filters, orderBy('timestamp', 'desc')));
  return docs.flatMap((found) => readAccessEntry(found.id, found.data()) ?? []);
}

function usageLogs(): Query {
  return collection(getUncachedDb(), 'usageLogs');
}

/** The range is applied here: in the query it would need a composite index. */
async function readTenantUsage(adminId: string, start: Date, end: Date): Promise<UsageLogEntry[]> {
  const entries = await readUsage(query(usageLogs(), where('adminId', '==', adminId)));
  return entries.filter(({ timestamp }) => {
    const time = new Date(timestamp);
    return start <= time && time <= end;
  });
}

async function readUsage(usage: Query): Promise<UsageLogEntry[]> {
  const { docs } = await getDocs(usage);
  return docs.flatMap((found) => {
    const { timestamp, ...event } = found.data();
    if (!(timestamp instanceof Timestamp)) return [];
    return readUsageEntry(found.id, event, timestamp.toDate().toISOString()) ?? [];
  });
}
