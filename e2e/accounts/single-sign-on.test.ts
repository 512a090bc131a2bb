/*
 * Connects a SAML provider through the administrator's dialog, then follows a colleague's sign-ins
 * through it. Those include a refusal for a foreign domain, another for lack of approval, and a
 * sign-in after a restart. signInAs types the colleague's address in the program and a separate
 * address at the provider, so the two can disagree. A client signed in as the administrator reads
 * and changes the colleague's record between the sign-ins.
 */
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import type { CloudConfiguration } from '#cloud/server/start';
import { firestore, auth, openClient } from '#cloud/server/testing/client';
import { startIdentityProvider } from '#standin/saml/provider';
import en from '../../locales/en.json';
import type { Program } from '../support/driver';
import { accountButton, logOut, startSignedIn, waitForView } from '../support/fixture';
import { pressIn } from '../support/google';
import { password } from '../support/person';

const colleague = 'cora@firm.example';

/** Starts a sign-in from the sign-in screen, and gives the provider this address. */
async function signInAs(program: Program, page: Page, address: string) {
  await waitForView(page, 'auth');
  // The choice of view may not have reached the disk before a restart.
  if (await page.getByLabel('Password', { exact: true }).isVisible())
    await pressIn(program, page)('Log in with Corporate SSO');
  await program.click(page.getByLabel('Email'));
  await program.press('ctrl+a');
  // This is the colleague's address even when `address` differs, because the program needs the
  // domain of a connected provider to go on.
  await program.type(colleague);
  await program.click(page.locator('.btn-primary'));
  const providerPage = await program.page('/saml2');
  // The provider's page can close as soon as the address is sent, so the wait has to begin before
  // that.
  const closed = providerPage.waitForEvent('close');
  await program.click(providerPage.getByLabel('Email'));
  await program.type(`${address}\n`);
  await closed;
}

test('an administrator connects a provider, and a colleague signs in through it', async () => {
  const provider = await startIdentityProvider();
  onTestFinished(provider.close);
  const { program, page, person, restart } = await startSignedIn({ user: { role: 'admin' } });
  const configurationOf = (from: Page) => from.evaluate<CloudConfiguration>('veldoConfiguration');
  // The port is part of the address at which the provider delivers its answers, so it is kept for
  // comparison after the restart.
  const { functions: port } = (await configurationOf(page)).embedded;

  await program.click(accountButton(page));
  await program.click(page.getByRole('menuitem', { name: 'Account Management' }));
  await program.click(page.getByRole('menuitem', { name: 'SSO / SAML' }));
  expect(await page.getByLabel('ACS URL').inputValue()).toContain(`:${port}/__/auth/handler`);
  // The spaces and capitals must not matter: the colleague's address at firm.example has to match
  // this domain later.
  await page.getByLabel('Email Domain').fill(' Firm.Example ');
  await page.getByLabel('IdP Entity ID').fill(provider.settings.entityId);
  await page.getByLabel('SSO Login URL').fill(provider.settings.ssoUrl);
  await page.getByLabel('IdP X.509 Certificate').fill(provider.settings.certificate);
  await program.click(page.getByLabel('Enable SSO after saving'));
  await pressIn(program, page)('Save SSO Configuration');
  await page.getByText('SSO Active').waitFor();
  await program.click(page.getByRole('dialog').getByRole('button', { name: 'Close' }).first());
  await logOut(program, page);

  // The provider vouches for an address outside firm.example, although the one typed in the
  // program was inside it.
  await signInAs(program, page, 'cora@elsewhere.example');
  await page.getByText(/does not belong to the organization's domain\.$/).waitFor();
  await signInAs(program, page, colleague);
  await waitForView(page, 'library');

  const admin = openClient(await configurationOf(page));
  onTestFinished(admin.close);
  await auth.signInWithEmailAndPassword(admin.accounts, person.email, password);
  const users = firestore.collection(admin.database, 'users');
  const { docs } = await firestore.getDocs(
    firestore.query(users, firestore.where('createdBy', '==', person.uid)),
  );
  // The array must have exactly one record, so the refused sign-in has left no user behind.
  expect(docs.map((user) => user.data())).toMatchObject([{ email: colleague, role: 'user' }]);
  const change = (fields: object) =>
    Promise.all(docs.map(({ ref }) => firestore.updateDoc(ref, { ...fields })));
  await program.click(page.getByRole('button', { name: 'Skip tutorial' }));
  await logOut(program, page);
  // The colleague is signed out by now, so the missing approval is met during the next sign-in.
  await change({ isApproved: false });
  await signInAs(program, page, colleague);
  await page.getByText(en.auth.errorNotApproved).waitFor();
  await change({ isApproved: true });
  // Signed out: the approval alone would have let a signed-in user through.
  await signInAs(program, page, colleague);
  await waitForView(page, 'library');

  const restarted = await restart();
  // With another port, the address registered at the provider would no longer lead back to the
  // program.
  expect((await configurationOf(restarted)).embedded.functions).toBe(port);
  await logOut(program, restarted);
  await signInAs(program, restarted, colleague);
  await waitForView(restarted, 'library');
  expect(program.output).not.toContain('SSO_SUCCESS');
});
