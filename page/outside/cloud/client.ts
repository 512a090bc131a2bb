import { initializeApp, onLog, type FirebaseApp } from 'firebase/app';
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
import { startAnalytics } from './logs/analytics';

interface Client {
  readonly auth: Auth;
  readonly database: Firestore;
}

export const DATABASE_NAME = 'veldo';

let client: Client | undefined;

/** 32 bytes in Base64. */
const keyPattern = /^[a-z\d+/]{43}=$/i;

/** Initializes the page's Firebase client. Idempotent. */
export function initializeFirebase(): void {
  getClient();
}

export function getFirebaseAuth(): Auth {
  return getClient().auth;
}

export function getFirestoreDb(): Firestore {
  return getClient().database;
}

function getClient(): Client {
  client ??= createClient();
  return client;
}

let reportFailure = (): void => undefined;

/**
 * Resolves when the database client has failed for good. After an unexpected error, such as a request that page
 * storage refuses three times, it rejects all work until a restart. It survives an ordinary full disk.
 */
export const databaseFailure = new Promise<void>((resolve) => {
  reportFailure = resolve;
});

/** Returns the outcome of a write. One that is pending when the client fails would never settle, and is rejected. */
export function orDatabaseFailure<Result>(write: Promise<Result>): Promise<Result> {
  const rejection = databaseFailure.then(() => {
    throw new Error('The database client has failed.');
  });
  return Promise.race([write, rejection]);
}

/** The SDK reports such a failure only in its log. */
function watchForFailure(): void {
  onLog(
    ({ type, message }) => {
      if (type === '@firebase/firestore' && message.includes('INTERNAL UNHANDLED ERROR'))
        reportFailure();
    },
    { level: 'error' },
  );
}

function createClient(): Client {
  const { embedded, sealingKey } = pageConfiguration();
  // Fail at startup, where the operator sees it, rather than when a user saves a password.
  if (!sealingKey || !keyPattern.test(sealingKey))
    throw new Error('The cloud project is set up without a SEALING_KEY of 32 bytes in Base64.');
  const { app, auth } = openApp({ persistence: indexedDBLocalPersistence });
  // The SDK's warnings log entire requests, including user data.
  setLogLevel('error');
  watchForFailure();
  // The cache is shared with the recording window and lets the app start offline.
  const localCache = persistentLocalCache({ tabManager: persistentMultipleTabManager() });
  const database = initializeFirestore(app, { localCache }, DATABASE_NAME);
  if (embedded) connectFirestoreEmulator(database, uniqueLoopbackHost(), embedded.firestore);
  startAnalytics(app);
  return { auth, database };
}

/**
 * Creates a Firebase app and its Auth instance. Always use this: an instance that is not connected
 * to the embedded cloud would send passwords to Google.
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
 * Returns a loopback host name unique to this window. The browser allows six connections per host,
 * and each window keeps two open.
 */
function uniqueLoopbackHost(): string {
  return `w${crypto.randomUUID().slice(0, 8)}.localhost`;
}
