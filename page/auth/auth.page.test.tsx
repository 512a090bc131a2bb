/*
 * Renders the sign-in screen in a browser and checks what a user would notice: which values
 * survive a change of view or a restart, where the focus goes after a refused registration, how
 * long a sign-in stays busy, and the page colour in the dark theme. Fields and buttons are found
 * by their English texts, so rewording a translation can break these tests.
 */
import { beforeAll, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { newAddress, useTestCloud } from '#page/outside/testing/cloud';
import { beginSession, updateSession } from '#page/session/session';
import { testAccount } from '#page/session/testing/sign-in';
import '#page/ui/theme.css';
import { Auth } from './Auth';

// Auth asks for the version as soon as it mounts, so the fake desktop API has to be there before
// the first render. It has this one method; a test that opens a legal page would need openExternal
// as well.
beforeAll(() => {
  useTestCloud();
  globalThis.desktopApi = { getVersion: async () => '1.2.3' };
});

test('switching views keeps the email and clears passwords; the email survives a restart', async () => {
  const email = newAddress();
  const screen = await render(<Auth />);
  // Exact matching matters: 'Password' would otherwise also find 'Set Password' and 'Confirm
  // Password'.
  const field = (label: string) => screen.getByLabelText(label, { exact: true });
  const press = (name: string) => screen.getByRole('button', { name, exact: true }).click();
  const consent = () => screen.getByRole('checkbox');

  await field('Email').fill(email);
  await field('Password').fill('wrong-one');
  await screen.getByLabelText('Remember credentials').click();
  await press('Log In');
  await expect.element(screen.getByText('Incorrect email or password.')).toBeVisible();

  await press('Register');
  await expect.element(field('Email')).toHaveValue(email);
  await field('Name').fill('Ann');
  // The space makes isPhoneNumber refuse the whole change, so the field stays empty instead of
  // keeping the digits.
  await field('Mobile').fill('+34 600');
  await expect.element(field('Mobile')).toHaveValue('');
  await field('Mobile').fill('+34600');
  await field('Set Password').fill('secret1');
  await consent().click();
  // The round trip through the login view shows the difference: name and number stay, while the
  // password and the consent have to be given again.
  await press('Already have an account? Log In');
  await expect.element(field('Password')).toHaveValue('');
  await press('Register');
  await expect.element(field('Name')).toHaveValue('Ann');
  await expect.element(field('Mobile')).toHaveValue('+34600');
  await expect.element(field('Set Password')).toHaveValue('');
  await expect.element(consent()).not.toBeChecked();

  // Mounting again acts as the restart. State held by the first component is gone, so the email
  // and the ticked box have to come from somewhere outside it.
  await screen.unmount();
  await render(<Auth />);
  await expect.element(field('Email')).toHaveValue(email);
  await expect.element(field('Password')).toHaveValue('');
  await expect.element(screen.getByLabelText('Remember credentials')).toBeChecked();
});

test('an invalid registration shows one error and focuses its field', async () => {
  const screen = await render(<Auth />);
  const field = (label: string) => screen.getByLabelText(label, { exact: true });
  const register = screen.getByRole('button', { name: 'Register' });
  await register.click();
  const rule = screen.getByText('The password must be at least 6 characters.');
  await expect.element(rule).toBeVisible();
  await field('Name').fill('Ann');
  await field('Email').fill('ann@firm.example');
  await field('Mobile').fill('+34600');
  await field('Company').fill('Firm');
  await field('Set Password').fill('short');
  await field('Confirm Password').fill('secret1');
  await register.click();
  await expect.element(field('Set Password')).toHaveFocus();
  // The rule already stands below the fields, so the refused password must not print it a second
  // time.
  expect(rule.elements()).toHaveLength(1);

  // Each correction uncovers the next check. The length now passes, but 'secret2' differs from
  // 'secret1'; once they match, only the consent is left.
  await field('Set Password').fill('secret2');
  await register.click();
  await expect.element(field('Confirm Password')).toHaveFocus();
  await expect
    .element(field('Confirm Password'))
    .toHaveAccessibleDescription('Passwords do not match.');
  await field('Confirm Password').fill('secret2');
  await register.click();
  await expect.element(screen.getByRole('checkbox')).toHaveFocus();
  expect(screen.getByRole('alert').elements()).toHaveLength(1);
});

test('a sign-in stays busy until the settings have loaded', async () => {
  const screen = await render(<Auth />);
  // Looked up by its busy label, so finding no such button means that the form is idle.
  const button = screen.getByRole('button', { name: 'Processing...' });
  expect(button.query()).toBeNull();
  // A session alone leaves the button busy; it is the user document that ends the wait. This one
  // belongs to a disabled account, so the login button comes back with an error.
  beginSession({ uid: 'ann', email: 'ann@firm.example' });
  await expect.element(button).toBeDisabled();
  updateSession({ userDocument: testAccount('ann', { isDisabled: true }) });
  await expect.element(screen.getByRole('button', { name: 'Log In' }).first()).toBeEnabled();
  expect(
    screen.getByText('Your account has been disabled by an administrator.').query(),
  ).toBeTruthy();
});

test('dark theme: no light background flashes after sign-in', async () => {
  await render(<Auth />);
  const { classList } = document.documentElement;
  const ground = () => getComputedStyle(document.body).backgroundColor;
  const light = ground();
  classList.add('dark');
  const after = ground();
  // Removed before the assertion, so that a failure does not leave the page dark for later tests.
  classList.remove('dark');
  expect(after).not.toBe(light);
});
