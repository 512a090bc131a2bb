import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import type { Page } from 'playwright-core';
import type { CloudConfiguration } from '#cloud/server/start';
import { auth, firestore, openClient, type Client } from '#cloud/server/testing/client';
import type { ExportTemplate } from '#model/account/template';
import type { UserChange } from '#model/account/user';
import type { Program } from './driver';
import { waitForView } from './views';

const email = 'ann@firm.example';
export const password = 'secret-1';

/** A user of the program. */
export interface Person {
  readonly uid: string;
  readonly email: string;
  /** Updates the user's document from another machine, as the administrator. */
  readonly change: (values: UserChange) => Promise<void>;
  /** Stores one of the user's own templates, from another machine. */
  readonly addTemplate: (template: ExportTemplate) => Promise<void>;
  /** Reads the user's document from the cloud. */
  readonly read: () => Promise<unknown>;
  /** Fills in the sign-in form, and waits for the library or a guide. */
  readonly signIn: () => Promise<void>;
  readonly close: () => Promise<void>;
}

/**
 * Creates an account in the program's cloud, for a user who has seen the tutorial. The user belongs to another
 * administrator's tenant, unless `role` is "admin".
 */
export async function createPerson(program: Program, settings: UserChange = {}): Promise<Person> {
  const page = await program.page();
  await waitForView(page, 'auth');
  const configuration = await page.evaluate<CloudConfiguration>('veldoConfiguration');
  const own = openClient(configuration);
  const admin = settings.role === 'admin' ? own : openClient(configuration);
  const [uid, rights] = await Promise.all([
    createAccount(own, email),
    admin === own ? {} : createAdmin(admin).then((createdBy) => ({ role: 'user', createdBy })),
  ]);
  const document = firestore.doc(admin.database, 'users', uid);
  const profile = { id: uid, email, name: 'Ann', hasSeenTutorial: true };
  await firestore.setDoc(document, { ...profile, ...rights, ...settings });
  return {
    uid,
    email,
    change: (values) => firestore.updateDoc(document, { ...values }),
    addTemplate: (template) =>
      firestore.setDoc(
        firestore.doc(own.database, 'users', uid, 'templates', template.id),
        template,
      ),
    read: async () => (await firestore.getDoc(document)).data(),
    signIn: () => signIn(program, page),
    async close() {
      await Promise.all([...new Set([own, admin])].map((client) => client.close()));
    },
  };
}

/** Registers, and skips the tutorial that greets a new user. */
export async function registerByKeyboard(
  program: Program,
  page: Page,
  name: string,
  address: string,
): Promise<void> {
  await submitRegistration(program, page, name, address);
  await program.click(page.getByRole('button', { name: 'Skip tutorial' }));
}

export async function submitRegistration(
  program: Program,
  page: Page,
  name: string,
  address: string,
): Promise<void> {
  await program.click(page.getByLabel('Email'));
  await program.press(...Array.from({ length: 6 }, () => 'Tab'), 'Return');
  await page.getByRole('heading', { name: 'Create Account' }).waitFor();
  for (const value of [name, address, '+34600100200', 'Firm', password, password]) {
    await program.type(value);
    await program.press('Tab');
  }
  await program.press('space', 'Return');
  await waitForView(page, 'library');
}

/** Promotes an account of the embedded cloud that runs on this user-data folder. */
export async function makeSuperadmin(address: string, userData: string): Promise<void> {
  await promisify(execFile)(process.execPath, ['cloud/superadmin.mjs', address], {
    env: { ...process.env, VELDO_USER_DATA: userData },
  });
}

async function createAccount({ accounts }: Client, address: string): Promise<string> {
  const { user } = await auth.createUserWithEmailAndPassword(accounts, address, password);
  return user.uid;
}

async function createAdmin(client: Client): Promise<string> {
  const id = await createAccount(client, 'boss@firm.example');
  const document = firestore.doc(client.database, 'users', id);
  await firestore.setDoc(document, { id, role: 'admin', name: 'Boss' });
  return id;
}

async function signIn(program: Program, page: Page): Promise<void> {
  await program.click(page.getByLabel('Email'), { times: 3 });
  await program.type(`${email}\t${password}`);
  await program.press('Return');
  await waitForView(page, 'library', 'viewer');
}
