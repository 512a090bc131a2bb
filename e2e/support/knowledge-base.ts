/*
 * Signs a second cloud client in as the administrator, with the configuration that the page holds,
 * and returns functions that work on that administrator's knowledge base directly in the database.
 * The page is needed only while opening; the caller ends with `close`.
 */
import type { Page } from 'playwright-core';
import type { CloudConfiguration } from '#cloud/server/start';
import { auth, firestore, openClient } from '#cloud/server/testing/client';
import type { KbGuideEntry } from '#model/knowledge/records';
import { type Person, password } from './person';

/** Reads and writes an administrator's knowledge base from another machine, as the portal would. */
export async function openKnowledgeBase(page: Page, admin: Person) {
  const client = openClient(await page.evaluate<CloudConfiguration>('veldoConfiguration'));
  await auth.signInWithEmailAndPassword(client.accounts, admin.email, password);
  // Appends the segments to the administrator's own root, so `document('guides', id)` addresses
  // `knowledgeBases/<uid>/guides/<id>`. Firestore needs an even number of segments in all, so
  // `path` must have an even length.
  const document = (...path: string[]) =>
    firestore.doc(client.database, 'knowledgeBases', admin.uid, ...path);
  return {
    entry: async (id: string) =>
      (await firestore.getDoc(document('guides', id))).data() as KbGuideEntry | undefined,
    merge: (path: readonly string[], fields: object) =>
      firestore.setDoc(document(...path), fields, { merge: true }),
    close: client.close,
  };
}
