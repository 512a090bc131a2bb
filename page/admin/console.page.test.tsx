/*
 * Runs the whole console in a real browser page, with the modules that reach the cloud replaced by
 * mocks. Before each test these get answers that describe a working service, and a test overrides
 * those it is about. Most tests sign in with a role, open the dialog and work it by its visible
 * labels; the one on overlapping loads drives the store directly. Several count on the exact
 * fixtures, such as 25 administrators.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { AccessLogEntry, UsageLogEntry } from '#model/account/logs';
import type { Role } from '#model/account/user';
import type { Account } from '#model/admin/accounts';
import * as accounts from '#page/outside/cloud/accounts/accounts';
import { adminCreateUserAndAuth } from '#page/outside/cloud/accounts/registration';
import * as administration from '#page/outside/cloud/administration';
import { getKBCategories } from '#page/outside/cloud/knowledge/categories';
import * as logs from '#page/outside/cloud/logs/log-queries';
import { getSettings } from '#page/outside/cloud/accounts/user-documents';
import { updateSession } from '#page/session/session';
import { testAccount } from '#page/session/testing/sign-in';
import { answerModal } from '#page/ui/testing/modals';
import '#page/ui/theme.css';
import { fetchData } from './load';
import { createConsoleStore } from './store';
import type { ConsoleTabKey } from './tabs';
import { UserManagementModal } from './UserManagementModal';

// Vitest hoists these calls above the imports, so the console gets the mocks as well. Without a
// factory, the functions of a module become mocks that return undefined until they are given an
// answer.
vi.mock('#page/outside/cloud/accounts/accounts');
vi.mock('#page/outside/cloud/accounts/registration');
vi.mock('#page/outside/cloud/administration');
vi.mock('#page/outside/cloud/knowledge/categories');
vi.mock('#page/outside/cloud/logs/log-queries');
vi.mock('#page/outside/cloud/accounts/user-documents');

const bob: Account = { id: 'bob', name: 'Bob', email: 'bob@firm.example' };
/**
 * At ten to a page these fill three pages, the last with five.
 */
const admins = Array.from({ length: 25 }, (_, index) => ({
  id: `admin${index}`,
  email: `admin${index}@firm.example`,
}));
const refused = new Error('Refused');
/**
 * The exact match tells 'Create' from 'Create User'.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });

beforeEach(async () => {
  await page.viewport(1111, 889);
  // Must come first: it drops the answers of the previous test, including unused one-time ones,
  // and would wipe the defaults set below.
  vi.resetAllMocks();
  // The failures provoked here are logged by the code under test; this keeps them out of the
  // output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.mocked(getKBCategories).mockResolvedValue([]);
  vi.mocked(getSettings).mockResolvedValue(undefined);
  vi.mocked(administration.getUsersCreatedBy).mockResolvedValue([bob]);
  vi.mocked(administration.getAllAdminsAndSuperAdmins).mockResolvedValue(admins);
  vi.mocked(administration.countUsersCreatedBy).mockResolvedValue(1);
  vi.mocked(logs.getAdminStats).mockResolvedValue({ guideCount: 2 });
  vi.mocked(logs.getKbGuideCountForAdmin).mockResolvedValue(3);
});

/**
 * The session needs its user before the render, as the dialog shows nothing without one.
 */
async function open(role: Role, initialTab?: ConsoleTabKey) {
  updateSession({ userDocument: testAccount('ann', { role }) });
  await render(<UserManagementModal initialTab={initialTab} onClose={() => {}} />);
}

test('a failed switch, deletion, reset mail or save is said in the error line', async () => {
  const expectError = (text: string) =>
    expect.element(page.getByRole('alert')).toHaveTextContent(text);
  // Permanent rejections, so each action fails however often it is tried. The actions follow one
  // another in one dialog, ending in the form, since opening it replaces the list.
  vi.mocked(administration.adminUpdateUser).mockRejectedValue(refused);
  vi.mocked(administration.adminDeleteUser).mockRejectedValue(refused);
  vi.mocked(accounts.sendPasswordReset).mockRejectedValue(refused);
  // A tab of the super administrator gives an administrator's first.
  await open('admin', 'globalStats');

  await page.getByRole('switch').click();
  await expectError('Error saving changes.');
  // The listed account has no isDisabled, so it counts as enabled and the switch asks for true.
  expect(administration.adminUpdateUser).toHaveBeenCalledWith('bob', { isDisabled: true });
  await button('Delete').click();
  await answerModal('confirm');
  await expectError('Error deleting item.');
  await button('Edit').click();
  await button('Send password reset').click();
  await expectError('Could not send the password reset email.');
  await page.getByLabelText('Name').fill('Robert');
  await button('Save').click();
  await expectError('Error saving changes.');
  // A failed save leaves the form open with the typed name instead of going back to the list.
  await expect.element(page.getByLabelText('Name')).toHaveValue('Robert');
});

test('a new name does not write back the rights and the limit that were listed with the old one', async () => {
  // Lists the account with the single right canManageKB. The save is expected to send it as two
  // separate rights, and to leave out the categories and the storage limit, which were not
  // touched.
  const listed = { ...bob, canManageKB: true, allowedKBCategories: [], kbStorageLimit: 2 ** 20 };
  vi.mocked(administration.getUsersCreatedBy).mockResolvedValue([listed]);
  await open('admin');
  await button('Edit').click();
  await page.getByLabelText('Name').fill('Robert');
  await button('Save').click();
  // Compares the complete list of calls, so an extra field or a second save would fail too. It
  // polls because the save runs after the click has returned.
  await expect
    .poll(() => vi.mocked(administration.adminUpdateUser).mock.calls)
    .toEqual([['bob', { name: 'Robert', canPublishToKB: true, canCreateKBCategories: true }]]);
});

test('a refused new user is explained at the field', async () => {
  const refusal = Object.assign(new Error('Taken'), { code: 'auth/email-already-in-use' });
  // The first attempt fails with a code that belongs to the email field, the second with a plain
  // error that belongs to no field.
  vi.mocked(adminCreateUserAndAuth).mockRejectedValueOnce(refusal).mockRejectedValueOnce(refused);
  await open('admin');
  await button('Create User').click();
  await page.getByLabelText('Name').fill('Bob');
  await page.getByLabelText('Email').fill('bob@firm.example');
  await page.getByLabelText('Password').fill('secret-1');
  await button('Create').click();
  await expect.element(page.getByText('The email address is already in use.')).toBeVisible();
  await expect.element(page.getByLabelText('Email')).toHaveAttribute('aria-invalid', 'true');
  await expect.element(page.getByText('Could not create user. Please try again.')).toBeVisible();

  // The second failure must clear the mark that the first one left on the field.
  await button('Create').click();
  await expect.element(page.getByLabelText('Email')).toHaveAttribute('aria-invalid', 'false');
});

test('overlapping loads run at most twenty queries together, and the latest one counts', async () => {
  let running = 0;
  let peak = 0;
  // Stands in for a query and records how many are open at once. The timeout keeps each one open
  // beyond the current task, so that others can pile up; without it the peak would say little.
  async function query<Result>(result: Result) {
    peak = Math.max(peak, ++running);
    await new Promise((resolve) => setTimeout(resolve));
    running--;
    return result;
  }
  vi.mocked(administration.countUsersCreatedBy).mockImplementation(() => query(1));
  vi.mocked(logs.getAdminStats).mockImplementation(() => query({ guideCount: 2 }));
  vi.mocked(logs.getKbGuideCountForAdmin).mockImplementation(() => query(3));
  const slow = Promise.withResolvers<Account[]>();
  // Holds back the first load only; the second gets the default answer with Bob.
  vi.mocked(administration.getUsersCreatedBy).mockReturnValueOnce(slow.promise);

  const store = createConsoleStore(testAccount('admin0', { role: 'superadmin' }));
  // Started but not awaited, so that the second load overtakes it. Its empty list arrives after
  // the second has finished and must not replace Bob.
  const overtaken = fetchData(store);
  await fetchData(store);
  slow.resolve([]);
  await overtaken;
  expect(store.getState().managedUsers).toEqual([bob]);
  // One fewer than the 25 listed accounts, as the store belongs to admin0, who is among them.
  expect([...store.getState().adminStats.keys()]).toHaveLength(24);
  expect(peak).toBeLessThanOrEqual(20);
});

test('the page of accounts outlives a form, and a search returns to the first', async () => {
  await open('superadmin');
  await button('Next').click();
  await button('Edit').first().click();
  await button('Cancel').click();
  await expect.element(page.getByText('Page 2 of 3')).toBeVisible();
  // Matches admin1 and admin10 to admin19 whatever the case: 11 accounts, hence two pages.
  await page.getByRole('searchbox').fill('ADMIN1');
  await expect.element(page.getByText('Page 1 of 2')).toBeVisible();
});

test('a report whose latest load fails shows the failure, and no earlier chart', async () => {
  const usage = [{ userId: 'bob', timestamp: '2025-01-02T12:00:00.000Z' } as UsageLogEntry];
  const slow = Promise.withResolvers<UsageLogEntry[]>();
  // One answer for each load in turn: opening the report succeeds, the first change of date hangs,
  // and the second is refused.
  vi.mocked(logs.getUsageForAdmin)
    .mockResolvedValueOnce(usage)
    .mockReturnValueOnce(slow.promise)
    .mockRejectedValue(refused);
  // Counts the chart's points by their radius, so a change to the drawn circle has to be made here
  // as well.
  const dots = () => document.querySelectorAll('circle[r="4"]').length;
  await open('superadmin');
  await button('Ver informe de uso').first().click();
  await expect.poll(dots).toBe(2);

  await page.getByLabelText('Desde:').fill('2025-01-01');
  await page.getByLabelText('Desde:').fill('2024-01-01');
  await expect.element(page.getByRole('alert')).toHaveTextContent('Error loading data.');
  // The overtaken load now succeeds late. Switching a series makes the report render again, and
  // still neither this data nor the first chart may appear.
  slow.resolve(usage);
  await page.getByRole('checkbox', { name: 'Creaciones' }).click();
  expect(dots()).toBe(0);
  await expect.element(page.getByRole('alert')).toBeVisible();
});

test('a long access log renders the rows in view, down to the last, and filters them all', async () => {
  const entries = Array.from({ length: 5000 }, (_, index): AccessLogEntry => ({
    id: `${index}`,
    userId: 'abcdefghij',
    username: '',
    email: `person${index}@firm.example`,
    role: index % 2 ? 'user' : 'admin',
    version: '1.0.0',
    timestamp: '2025-01-02T12:00:00.000Z',
  }));
  // Delivers the entries at once, during the subscription, and returns an empty function for the
  // effect to use as its cleanup.
  vi.mocked(logs.subscribeToAccessLogs).mockImplementation((onUpdate) => {
    onUpdate(entries);
    return () => {};
  });
  await open('superadmin', 'access_logs');
  await expect.element(page.getByText('Desconocido (abcdefgh...)').first()).toBeVisible();
  // About 23 rows of 40 pixels fit the height of 889; with ten more beyond each edge and the
  // header, the count stays well below 60.
  expect(page.getByRole('row').all().length).toBeLessThan(60);

  // The browser limits the offset to the end of the list, where the last entry has to be rendered.
  document.querySelector('table')?.parentElement?.scrollTo(0, Number.MAX_SAFE_INTEGER);
  await expect.element(page.getByText('person4999@')).toBeInViewport();
  // Eleven addresses match, 432 and 4320 to 4329. Administrators have even numbers, which leaves
  // 432, 4320, 4322, 4324, 4326 and 4328: six.
  await page.getByRole('searchbox').fill('PERSON432');
  await page.getByRole('combobox').selectOptions('Admin');
  await expect.poll(() => page.getByText('person432').all().length).toBe(6);
});
