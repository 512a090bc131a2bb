/*
 * Tests the integration forms in a real browser, through the whole tab and mostly with the FTP
 * card. Stored settings arrive as a changed user document, typed ones through the inputs, so both
 * ways into a form are covered.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { UserDocument } from '#model/account/user';
import { currentHub } from '#page/hub/store';
import { updateSession } from '#page/session/session';
import { updateUserSettings } from '#page/session/settings';
import { pretendSignIn, testAccount } from '#page/session/testing/sign-in';
import { currentModal } from '#page/ui/overlays/modals';
import '#page/ui/theme.css';
import { setLanguage } from '#page/ui/text/translation';
import { IntegrationsTab } from './IntegrationsTab';
import { resetIntegrationsView, toggleIntegration } from './view-state';

// The functions keep working but can be watched, and replaced in a single test.
vi.mock('#page/session/settings', { spy: true });

const ftpSettings = { host: 'stored', port: 21, username: 'web', pass: 'secret', remotePath: '/' };
const host = page.getByLabelText('FTP Host');
const saveButton = page.getByRole('button', { name: 'Save FTP Settings' });
/**
 * Passes the same ftpSettings object unless the change brings another.
 */
const receiveSnapshot = (change: Partial<UserDocument>) =>
  updateSession({ userDocument: testAccount('ann', { ftpSettings, ...change }) });

// The view state outlives a test, so it is reset before the FTP card is opened.
beforeEach(() => {
  setLanguage('en');
  pretendSignIn('ann');
  receiveSnapshot({});
  resetIntegrationsView();
  toggleIntegration('ftp');
});

test('edits survive another tab and other settings, but not a change of their own record', async () => {
  const first = await render(<IntegrationsTab />);
  await host.fill('typed');
  await first.unmount();
  // Another record changes while the tab is away, and the FTP draft must not notice.
  receiveSnapshot({ confluenceSettings: { url: 'a', email: 'b', apiToken: 'c' } });
  await render(<IntegrationsTab />);
  await expect.element(host).toHaveValue('typed');
  // Just the port differs, yet the typed host goes too: a draft is dropped as a whole when its
  // record changes.
  receiveSnapshot({ ftpSettings: { ...ftpSettings, port: 2121 } });
  await expect.element(host).toHaveValue('stored');
});

test('port 0 cannot be saved, and a failed save says so and keeps what was typed', async () => {
  // Stands for a save that was refused without throwing.
  vi.mocked(updateUserSettings).mockResolvedValue(false);
  await render(<IntegrationsTab />);
  // "0" is parsed to 0, which counts as not filled in.
  await page.getByLabelText('Port', { exact: true }).fill('0');
  await expect.element(saveButton).toBeDisabled();
  await page.getByLabelText('Port', { exact: true }).fill('2121');
  await saveButton.click();
  await expect.poll(() => currentModal()?.message).toBe('Error saving changes.');
  // The port arrives as a number, and the empty optional field as an empty string.
  expect(updateUserSettings).toHaveBeenCalledWith({
    ftpSettings: { ...ftpSettings, port: 2121, publicUrl: '' },
  });
  // A failure must not be announced as a success too.
  expect(currentHub().topNotification).toBeUndefined();
  await expect.element(page.getByLabelText('Port', { exact: true })).toHaveValue(2121);
});

test('a card that opens below the edge of the window is scrolled into view', async () => {
  await page.viewport(1000, 500);
  // Closes the card that beforeEach opened, so that the click opens it.
  resetIntegrationsView();
  await render(<IntegrationsTab />);
  await page.getByRole('button', { name: /^FTP Integration/ }).click();
  // The save button is near the end of the card, so all of it being visible shows that the page
  // scrolled.
  await expect.element(saveButton).toBeInViewport({ ratio: 1 });
});
