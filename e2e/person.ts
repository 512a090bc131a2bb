/*
 * Creates an administrator and an ordinary user in the program's cloud, and returns a handle for
 * the user. The cloud's configuration is read from the running page, so the page must have loaded
 * first. Two clients are opened: the administrator's writes both documents and later changes,
 * while the person signs in through the program's own window.
 */
import type { Page } from 'playwright-core';
import type { CloudConfiguration } from '#cloud/server/start';
import { auth, firestore, openClient } from '#cloud/server/testing/client';
import type { UserChange } from '#model/account/user';
import type { Program } from './driver';

const password = 'secret-1';

/** Somebody who uses the program, and whose administrator sits at another machine. */
export interface Person {
  readonly uid: string;
  readonly email: string;
  /** What the administrator changes in the person's document. */
  change(values: UserChange): Promise<void>;
  /** Signs in on the first screen. */
  signIn(): Promise<void>;
  close(): Promise<void>;
}

/** Gives a person an account in the cloud of the program. */
export async function createPerson(program: Program, settings: UserChange = {}): Promise<Person> {
  const page = await program.page();
  // The addresses are fixed, so a second call against the same cloud is refused because the
  // accounts exist.
  const email = 'ann@firm.example';
  await page.getByLabel('Email').waitFor();
  const configuration = await page.evaluate<CloudConfiguration>('veldoConfiguration');
  // Creating an account also signs its client in. With one shared client, the second account would
  // replace the administrator.
  const boss = openClient(configuration);
  const own = openClient(configuration);
  const create = auth.createUserWithEmailAndPassword;
  const { uid: bossId } = (await create(boss.accounts, 'boss@firm.example', password)).user;
  const { uid } = (await create(own.accounts, email, password)).user;
  const document = (id: string) => firestore.doc(boss.database, 'users', id);
  await firestore.setDoc(document(bossId), { id: bossId, role: 'admin', name: 'Boss' });
  const rights = { role: 'user', createdBy: bossId };
  // The settings come last, so they can override the name and the role.
  await firestore.setDoc(document(uid), { id: uid, email, name: 'Ann', ...rights, ...settings });
  return {
    uid,
    email,
    // Only the given fields change; the rest of the document stays.
    change: (values) => firestore.updateDoc(document(uid), { ...values }),
    // This keeps the page from creation, so it does not work after a restart has replaced that
    // page.
    signIn: () => signIn(program, page, email),
    async close() {
      await Promise.all([boss.close(), own.close()]);
    },
  };
}

async function signIn(program: Program, page: Page, email: string): Promise<void> {
  // Three clicks select what the field already holds, so the typing replaces it.
  await program.click(page.getByLabel('Email'), { times: 3 });
  await program.type(email);
  await program.press('Tab');
  await program.type(password);
  await program.press('Return');
  await page.locator('header select').waitFor();
}
