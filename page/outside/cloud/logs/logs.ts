/** The usage and access logs. Entries are only ever added, with the time of this machine's clock. */
import { Timestamp, addDoc, collection } from 'firebase/firestore';
import type { AccessEvent, UsageEvent } from '#model/account/logs';
import { getFirestoreDb } from '../client';

const usageLogs = () => collection(getFirestoreDb(), 'usageLogs');
export const accessLogs = () => collection(getFirestoreDb(), 'access_logs');

/** Never rejects. Offline it stays pending until the entry has been sent. */
export async function addUsageEntry(event: UsageEvent): Promise<void> {
  try {
    await addDoc(usageLogs(), { ...event, timestamp: Timestamp.now() });
  } catch (error) {
    console.error('Error logging usage:', error);
  }
}

/** Never rejects. Access entries keep their time as text, which their queries compare. */
export async function logUserAccess(event: AccessEvent): Promise<void> {
  try {
    await addDoc(accessLogs(), { ...event, timestamp: new Date().toISOString() });
  } catch (error) {
    console.error('Error logging user access:', error);
  }
}
