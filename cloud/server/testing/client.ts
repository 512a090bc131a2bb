/** The unmodified Firebase client, connected to an embedded cloud from Node. */
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import type { CloudConfiguration } from '../start';
import { FetchedXmlHttpRequest } from './xml-http-request';

Object.assign(globalThis, { XMLHttpRequest: FetchedXmlHttpRequest });

const require = createRequire(import.meta.url);
// The default build for Node uses a different protocol than pages do.
const browserBuild = join(
  dirname(require.resolve('@firebase/firestore/package.json')),
  'dist/index.cjs.js',
);

const { initializeApp, deleteApp }: typeof import('firebase/app') = require('firebase/app');
export const auth: typeof import('firebase/auth') = require('firebase/auth');
export const functions: typeof import('firebase/functions') = require('firebase/functions');
export const storage: typeof import('firebase/storage') = require('firebase/storage');
export const firestore: typeof import('firebase/firestore') = require(browserBuild);

// Many tests expect errors.
firestore.setLogLevel('silent');

export type Client = ReturnType<typeof openClient>;

let opened = 0;

/** Opens an independent client, like that of another window or machine. */
export function openClient(
  { cloud, embedded }: CloudConfiguration,
  settings: import('firebase/firestore').FirestoreSettings = {},
) {
  const app = initializeApp(cloud, `client-${opened++}`);
  const accounts = auth.getAuth(app);
  auth.connectAuthEmulator(accounts, `http://127.0.0.1:${embedded.auth}`, {
    disableWarnings: true,
  });
  const database = firestore.initializeFirestore(app, settings, 'veldo');
  firestore.connectFirestoreEmulator(database, '127.0.0.1', embedded.firestore);
  return { accounts, database, close: () => deleteApp(app) };
}

export function openStorage({ accounts }: Client, { embedded }: CloudConfiguration) {
  const files = storage.getStorage(accounts.app);
  storage.connectStorageEmulator(files, '127.0.0.1', embedded.storage ?? 0);
  return files;
}

/** Returns the error code of a failed request, or "done". */
export function outcome(request: Promise<unknown>): Promise<string> {
  return request.then(
    () => 'done',
    (error: { code?: string; message: string }) => error.code ?? error.message,
  );
}
