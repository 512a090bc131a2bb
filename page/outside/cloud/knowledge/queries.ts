import { stringOr } from '#model/json';
import type { KbQuery } from '#model/knowledge/records';
import { kbCollection } from './references';

/** Returns what visitors asked the portal's assistant, newest first. A record without a time is left out. */
export async function getKBQueries(tenantId: string): Promise<KbQuery[]> {
  const { collection, getDocs, getUncachedDb, orderBy, query, Timestamp } =
    await import('../uncached');
  const queries = collection(getUncachedDb(), kbCollection(tenantId, 'queries').path);
  const { docs } = await getDocs(query(queries, orderBy('timestamp', 'desc')));
  return docs.flatMap((found) => {
    // The portal writes these records, so no field is taken on trust.
    const record: Readonly<Record<string, unknown>> = found.data();
    if (!(record.timestamp instanceof Timestamp)) return [];
    return {
      id: found.id,
      query: stringOr(record.query, ''),
      response: stringOr(record.response, '') || undefined,
      feedback: stringOr(record.feedback, '') || undefined,
      resolved: Boolean(record.resolved),
      timestamp: record.timestamp.toDate().toISOString(),
    };
  });
}
