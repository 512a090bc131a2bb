/*
 * Checks when the main area mounts the sign-in form, with and without a visit to the `auth` view.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { changeHub } from '#page/hub/store';
import { setView } from '#page/hub/views';
import { MainArea } from './MainArea';

test('the sign-in screen stays while the library loads, and never shows for a restored session', async () => {
  vi.stubGlobal('desktopApi', { getVersion: async () => '1.2.3' });
  const screen = await render(<MainArea />);
  const email = screen.getByLabelText('Email');
  const card = screen.getByRole('heading', { name: 'Loading...' });
  changeHub({ isFullyAuthenticated: true });
  await expect.element(card).toBeVisible();
  expect(email.query()).toBeNull();

  // From here the form has been shown once. The typed address survives the change to `loading`
  // only if the form stays mounted under the card.
  setView('auth');
  await email.fill('ann@firm.example');
  setView('loading');
  await expect.element(card).toBeVisible();
  await expect.element(email).toHaveValue('ann@firm.example');
});
