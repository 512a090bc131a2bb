import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startCloud } from '../start';
import { auth, firestore, openClient, type Client } from './client';

/** A cloud in a folder of its own, with all that it would mail. */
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
    /** Fails when the cloud met what it did not foresee. */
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

/** Signs a client in with a new account that has its document; returns the account's id. */
export async function register({ accounts, database }: Client) {
  const email = `person${registered++}@example.org`;
  const { user } = await auth.createUserWithEmailAndPassword(accounts, email, 'secret1');
  const document = { id: user.uid, email, role: 'admin' };
  await firestore.setDoc(firestore.doc(database, 'users', user.uid), document);
  return { uid: user.uid, email };
}
