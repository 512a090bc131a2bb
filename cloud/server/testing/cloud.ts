import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startCloud } from '../start';
import { auth, firestore, openClient, type Client } from './client';

/** Starts a cloud in a temporary folder and records its emailed links. */
export async function startTestCloud() {
  const userData = mkdtempSync(join(tmpdir(), 'cloud-'));
  const folder = join(userData, 'cloud');
  const links: string[] = [];
  const problems: string[] = [];
  const cloud = await startCloud({
    folder,
    log: (message) => problems.push(message),
    openMail: (link) => links.push(link),
  });
  const clients: Client[] = [];
  return {
    folder,
    links,
    configuration: cloud.configuration,
    open(settings?: Parameters<typeof openClient>[1]) {
      const client = openClient(cloud.configuration, settings);
      clients.push(client);
      return client;
    },
    /** Throws if the cloud logged an unexpected error. */
    async close() {
      await Promise.all(clients.map((client) => client.close()));
      await cloud.close();
      rmSync(userData, { recursive: true });
      if (problems.length > 0) throw new Error(problems.join('\n'));
    },
  };
}

export type TestCloud = Awaited<ReturnType<typeof startTestCloud>>;

let registered = 0;

/** Creates an account with its user document and signs the client in. Returns its id and email. */
export async function register({ accounts, database }: Client) {
  const email = `person${registered++}@example.org`;
  const { user } = await auth.createUserWithEmailAndPassword(accounts, email, 'secret1');
  const document = { id: user.uid, email, role: 'admin' };
  await firestore.setDoc(firestore.doc(database, 'users', user.uid), document);
  return { uid: user.uid, email };
}
