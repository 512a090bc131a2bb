import { initializeApp } from 'firebase/app';
import { connectAuthEmulator, inMemoryPersistence, initializeAuth } from 'firebase/auth';
import { connectFirestoreEmulator, initializeFirestore } from 'firebase/firestore';
import { inject } from 'vitest';
import type { PageConfiguration } from '#bridge/configuration';

declare module 'vitest' {
  interface ProvidedContext {
    /** The cloud that runs beside the tests. */
    cloud: PageConfiguration;
  }
}

/** Lets this page use the cloud of the tests. Call it before anything asks for the cloud. */
export function useTestCloud(): void {
  globalThis.veldoConfiguration = inject('cloud');
}

let opened = 0;

/** The cloud as another machine sees it: its own sign-in and no cache. */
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

let people = 0;

/** An address that no other test has used. */
export const newAddress = () => `person-${Date.now()}-${people++}@firm.example`;
