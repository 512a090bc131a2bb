import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startCloud } from './start';
import { auth, firestore, openClient } from './testing/client';

test('an account registers, stores its document and reads it', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'cloud-'));
  const cloud = await startCloud({ folder, log: console.error });
  const client = openClient(cloud.configuration);
  const { user } = await auth.createUserWithEmailAndPassword(client.accounts, 'a@b.cd', 'secret1');
  const document = firestore.doc(client.database, 'users', user.uid);
  const settings = { id: user.uid, role: 'admin', name: 'Ana' };
  await firestore.setDoc(document, settings);
  expect((await firestore.getDocFromServer(document)).data()).toEqual(settings);
  await client.close();
  await cloud.close();
});
