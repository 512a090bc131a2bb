import { initializeApp, type FirebaseApp } from 'firebase/app';
import {
  connectAuthEmulator,
  indexedDBLocalPersistence,
  initializeAuth,
  type Auth,
  type Persistence,
} from 'firebase/auth';
import {
  connectFirestoreEmulator,
  initializeFirestore,
  persistentLocalCache,
  persistentMultipleTabManager,
  setLogLevel,
  type Firestore,
} from 'firebase/firestore';
import { pageConfiguration } from '../configuration';
import { startAnalytics } from './analytics';

interface Client {
  readonly auth: Auth;
  readonly database: Firestore;
}

let client: Client | undefined;

/** 32 bytes in Base64. */
const isKey = /^[a-z\d+/]{43}=$/i;

/** Starts the page's one connection to the cloud; later calls find it started. */
export function initializeFirebase(): void {
  startedClient();
}

export function getFirebaseAuth(): Auth {
  return startedClient().auth;
}

export function getFirestoreDb(): Firestore {
  return startedClient().database;
}

function startedClient(): Client {
  client ??= startClient();
  return client;
}

function startClient(): Client {
  const { embedded, sealingKey } = pageConfiguration();
  // Better now, before the operator, than when a person's passwords cannot be stored.
  if (!sealingKey || !isKey.test(sealingKey))
    throw new Error('The cloud project is set up without a SEALING_KEY of 32 bytes in Base64.');
  const { app, auth } = openApp({ persistence: indexedDBLocalPersistence });
  // Its warnings quote whole requests, and with them what a person has stored.
  setLogLevel('error');
  // The recording window shares the cache, and the program starts from it without a network.
  const localCache = persistentLocalCache({ tabManager: persistentMultipleTabManager() });
  const database = initializeFirestore(app, { localCache }, 'veldo');
  if (embedded) connectFirestoreEmulator(database, ownHost(), embedded.firestore);
  startAnalytics(app);
  return { auth, database };
}

/**
 * Opens an app instance and connects its accounts. Every instance is opened here: one that is not connected to
 * the embedded cloud would send passwords to Google.
 */
export function openApp(options: { readonly name?: string; readonly persistence: Persistence }): {
  readonly app: FirebaseApp;
  readonly auth: Auth;
} {
  const { cloud, embedded } = pageConfiguration();
  const app = initializeApp(cloud, options.name);
  const auth = initializeAuth(app, { persistence: options.persistence });
  if (embedded)
    connectAuthEmulator(auth, `http://127.0.0.1:${embedded.auth}`, { disableWarnings: true });
  return { app, auth };
}

/**
 * A host name of the loopback address that no other window uses: the browser allows six connections to one
 * host, and each window holds two open.
 */
function ownHost(): string {
  return `w${crypto.randomUUID().slice(0, 8)}.localhost`;
}
