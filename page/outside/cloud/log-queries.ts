/** Reads the usage and access logs, for the administration console. */
import {
  type Query,
  Timestamp,
  collection,
  getCountFromServer,
  getDocs,
  onSnapshot,
  orderBy,
  query,
  where,
} from 'firebase/firestore';
import type { AccessEvent, AccessLogEntry, UsageEvent, UsageLogEntry } from '#model/account/logs';
import { endOfDay, localDay } from '#model/local-days';
import { getFirestoreDb } from './client';
import { accessLogs, usageLogs } from './logs';
import type { Unsubscribe } from './subscribe-with-retry';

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
    const guides = collection(getFirestoreDb(), 'knowledgeBases', adminId, 'guides');
    return (await getCountFromServer(guides)).data().count;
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
    let accesses = query(accessLogs(), orderBy('timestamp', 'desc'));
    if (startDate) accesses = query(accesses, where('timestamp', '>=', startDate.toISOString()));
    if (endDate)
      accesses = query(
        accesses,
        where('timestamp', '<=', endOfDay(localDay(endDate)).toISOString()),
      );
    return onSnapshot(
      accesses,
      ({ docs }) =>
        onUpdate(docs.map((entry) => ({ ...(entry.data() as StoredAccess), id: entry.id }))),
      (error) => console.error('Error subscribing to access logs:', error),
    );
  } catch (error) {
    console.error('Error setting up access logs subscription:', error);
    return () => undefined;
  }
}

type StoredAccess = AccessEvent & { readonly timestamp: string };
type StoredUsage = UsageEvent & { readonly timestamp: Timestamp };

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
  return docs.map((entry) => {
    const { timestamp, ...event } = entry.data() as StoredUsage;
    return { ...event, id: entry.id, timestamp: timestamp.toDate().toISOString() };
  });
}
