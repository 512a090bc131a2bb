import { orderBy, query, type Timestamp } from 'firebase/firestore';
import type { KbQuery } from '#model/knowledge/records';
import { kbCollection, readRecords } from './references';

type StoredQuery = Omit<KbQuery, 'timestamp'> & { readonly timestamp: Timestamp };

/** Returns what visitors asked the portal's assistant, newest first. */
export async function getKBQueries(tenantId: string): Promise<KbQuery[]> {
  const stored = await readRecords<StoredQuery>(
    query(kbCollection(tenantId, 'queries'), orderBy('timestamp', 'desc')),
  );
  return stored.map((record) => ({
    ...record,
    timestamp: record.timestamp.toDate().toISOString(),
  }));
}
