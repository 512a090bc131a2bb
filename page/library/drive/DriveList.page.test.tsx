/*
 * Checks in a real browser that the list tells a pending and a failed listing apart from an empty
 * folder. Each test steers the mocked listing call, starts a fetch and then renders the list,
 * which reads the outcome from shared state.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { fetchDriveFiles } from '#page/guides/drive/list';
import { listGuidesFromDrive } from '#page/outside/drive/files';
import { useDriveAccount } from '#page/session/drive-account';
import { updateSession } from '#page/session/session';
import { pretendSignIn, testAccount } from '#page/session/testing/sign-in';
import { setLanguage } from '#page/ui/text/translation';
import { DriveList } from './DriveList';

// With the spy option the module keeps its real functions, and a test replaces only the calls it
// needs.
vi.mock('#page/outside/drive/files', { spy: true });

beforeEach(() => {
  setLanguage('en');
  pretendSignIn('ann');
  const googleDriveFolder = { id: 'folder', name: 'Team guides' };
  updateSession({ userDocument: testAccount('ann', { googleDriveFolder }) });
  useDriveAccount.setState({ isGapiSignedIn: true });
});

test('a folder is not called empty before it is listed', async () => {
  // This promise never settles, which holds the listing in its loading state. For the same reason
  // the fetch below is not awaited, as the test would hang there.
  vi.mocked(listGuidesFromDrive).mockReturnValueOnce(new Promise(() => {}));
  void fetchDriveFiles();
  await render(<DriveList label="Cloud" />);
  await expect.element(page.getByRole('status', { name: 'Loading...' })).toBeVisible();
  expect(page.getByText('There are no guides in your Drive folder.').query()).toBeNull();
});

test('a folder that could not be listed is not called empty, and can be listed again', async () => {
  // The order counts: the fetch below uses up the rejection, and the click on Retry gets the file.
  vi.mocked(listGuidesFromDrive)
    .mockRejectedValueOnce(new Error('Backend Error'))
    .mockResolvedValueOnce([{ id: 'file', name: 'Invoices.json' }]);
  await fetchDriveFiles();
  await render(<DriveList label="Cloud" />);
  await expect.element(page.getByText('Error loading data.')).toBeVisible();
  expect(page.getByText('There are no guides in your Drive folder.').query()).toBeNull();
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect.element(page.getByText('Invoices')).toBeVisible();
});
