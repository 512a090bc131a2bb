/**
 * Firestore's REST client, for reading many or large documents once. The main client would write each of them to its
 * persistent cache, which takes several times as long as the download. Use it only with the lite SDK's functions.
 */
import { connectFirestoreEmulator, type Firestore, getFirestore } from 'firebase/firestore/lite';
import { pageConfiguration } from '../configuration';
import { DATABASE_NAME, getFirebaseAuth } from './client';

export {
  collection,
  doc,
  getDoc,
  getDocs,
  limit,
  orderBy,
  query,
  startAfter,
  Timestamp,
} from 'firebase/firestore/lite';

let database: Firestore | undefined;

export function getUncachedDb(): Firestore {
  if (database) return database;
  const { embedded } = pageConfiguration();
  database = getFirestore(getFirebaseAuth().app, DATABASE_NAME);
  if (embedded) connectFirestoreEmulator(database, '127.0.0.1', embedded.firestore);
  return database;
}
