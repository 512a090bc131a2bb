import { initializeApp } from 'firebase/app';
import { connectAuthEmulator, inMemoryPersistence, initializeAuth } from 'firebase/auth';
import { connectFirestoreEmulator, initializeFirestore } from 'firebase/firestore';
import { inject } from 'vitest';
import type { PageConfiguration } from '#bridge/configuration';

declare module 'vitest' {
  interface ProvidedContext {
    /** The configuration of the embedded test cloud. */
    cloud: PageConfiguration;
    /** Makes requests that bypass the access rules. */
    ownerToken: string;
  }
}

/** Points this page at the test cloud. Call it before the client is first used. */
export function useTestCloud(): void {
  globalThis.veldoConfiguration = inject('cloud');
}

/** Gives each client a host of its own: the browser allows six connections to one, and earlier clients hold theirs. */
let opened = 0;

/** Returns a separate client with its own auth state and no persistent cache. */
export function otherMachine() {
  const { cloud, embedded } = inject('cloud');
  const app = initializeApp(cloud, `other-${opened++}`);
  const auth = initializeAuth(app, { persistence: inMemoryPersistence });
  const database = initializeFirestore(app, {}, 'veldo');
  if (embedded) {
    connectAuthEmulator(auth, `http://127.0.0.1:${embedded.auth}`, { disableWarnings: true });
    connectFirestoreEmulator(database, `other${opened}.localhost`, embedded.firestore);
  }
  return { auth, database };
}

/** Returns the test cloud's database without access rules, to write records that they would refuse. */
export function uncheckedDatabase() {
  const { cloud, embedded } = inject('cloud');
  const database = initializeFirestore(initializeApp(cloud, `owner-${opened++}`), {}, 'veldo');
  const options = { mockUserToken: inject('ownerToken') };
  if (embedded)
    connectFirestoreEmulator(database, `owner${opened}.localhost`, embedded.firestore, options);
  return database;
}

/** Returns a unique email address. */
export const newAddress = () => `person-${crypto.randomUUID()}@firm.example`;
