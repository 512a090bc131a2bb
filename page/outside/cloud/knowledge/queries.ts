import { orderBy, query, Timestamp } from 'firebase/firestore';
import { stringOr } from '#model/json';
import type { KbQuery } from '#model/knowledge/records';
import { kbCollection, readRecords } from './references';

/** The portal writes these records, so no field is taken on trust. */
type StoredQuery = { readonly id: string } & Readonly<Record<string, unknown>>;

/** Returns what visitors asked the portal's assistant, newest first. A record without a time is left out. */
export async function getKBQueries(tenantId: string): Promise<KbQuery[]> {
  const stored = await readRecords<StoredQuery>(
    query(kbCollection(tenantId, 'queries'), orderBy('timestamp', 'desc')),
  );
  return stored.flatMap((record) => {
    if (!(record.timestamp instanceof Timestamp)) return [];
    return {
      id: record.id,
      query: stringOr(record.query, ''),
      response: stringOr(record.response, '') || undefined,
      feedback: stringOr(record.feedback, '') || undefined,
      resolved: Boolean(record.resolved),
      timestamp: record.timestamp.toDate().toISOString(),
    };
  });
}
