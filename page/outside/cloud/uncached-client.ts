import { connectFirestoreEmulator, type Firestore, getFirestore } from 'firebase/firestore/lite';
import { pageConfiguration } from '../configuration';
import { getFirestoreDb } from './client';

let database: Firestore | undefined;

/**
 * The same database through the SDK's lite client, for reading thousands of documents once. The main client would
 * write each of them to its cache on disk, and scan them all again for every later query.
 * Use it only with functions of `firebase/firestore/lite`.
 */
export function getUncachedDb(): Firestore {
  if (database) return database;
  const { embedded } = pageConfiguration();
  database = getFirestore(getFirestoreDb().app, 'veldo');
  if (embedded) connectFirestoreEmulator(database, '127.0.0.1', embedded.firestore);
  return database;
}
