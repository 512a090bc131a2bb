/*
 * Opens the profile dialog in a browser as ann and checks what its forms report and keep when a
 * save is refused. The tests replace single cloud calls with ones that fail, then submit through
 * the visible fields and buttons.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { updateUserPassword } from '#page/outside/cloud/accounts/accounts';
import { saveSettings } from '#page/outside/cloud/accounts/user-documents';
import { setStoredSettings } from '#page/session/settings';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { ProfileModal } from './ProfileModal';

// With `spy`, the module keeps its real functions, and a test overrides just the one it needs.
vi.mock('#page/outside/cloud/accounts/accounts', { spy: true });
vi.mock('#page/outside/cloud/accounts/user-documents', { spy: true });

/**
 * Without `exact`, "New password" would also match "Confirm new password".
 */
const field = (name: string) => page.getByRole('textbox', { name, exact: true });
const click = (name: string) => page.getByRole('button', { name }).click();

beforeEach(async () => {
  pretendSignIn('ann');
  setStoredSettings('ann', { name: 'Ann' });
  await render(<ProfileModal onClose={() => {}} />);
});

test('a rejected name is reported as a failure and stays typed, until another one is stored', async () => {
  // Settled by hand, so the test can look at the form while the write is still running.
  const write = Promise.withResolvers<void>();
  vi.mocked(saveSettings).mockReturnValue(write.promise);
  await field('New name').fill('Anna');
  await click('Save');
  // Success must not be reported before the write has ended.
  expect(page.getByRole('status').query()).toBeNull();
  write.reject(new Error('Denied'));
  await expect.element(page.getByRole('alert')).toHaveTextContent('An error occurred.');
  await expect.element(field('New name')).toHaveValue('Anna');

  // After the failed save, the field follows the stored name again.
  setStoredSettings('ann', { name: 'Annie' });
  await expect.element(field('New name')).toHaveValue('Annie');
});

// The first pair breaks both rules, and the mismatch is reported. Only the third pair passes the
// local checks and reaches the service, which refuses it.
test.each([
  ['short', 'other', 'New passwords do not match.'],
  ['short', 'short', 'The password must be at least 6 characters.'],
  ['longer', 'longer', 'Current password is incorrect.'],
])('the passwords %s and %s: "%s" survives a change of section', async (next, repeated, text) => {
  const refusal = Object.assign(new Error('Refused'), { code: 'auth/invalid-credential' });
  vi.mocked(updateUserPassword).mockRejectedValue(refusal);
  await click('Password');
  await field('Current password').fill('wrong');
  await field('New password').fill(next);
  await field('Confirm new password').fill(repeated);
  await click('Save');
  await click('Name');
  await click('Password');
  await expect.element(page.getByRole('alert')).toHaveTextContent(text);
  await expect.element(field('New password')).toHaveValue(next);
});
