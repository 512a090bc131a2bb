/*
 * Makes page storage refuse writes after one save has gone through, and checks that the next save
 * is rejected instead of staying pending, and that the client reports its failure.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { newAddress, useTestCloud } from '../testing/cloud';
import { registerUser } from './accounts/registration';
import { saveSettings } from './accounts/user-documents';
import { databaseFailure } from './client';

test('page storage keeps refusing a write: it is rejected, and the failure of the client is reported', async () => {
  useTestCloud();
  // The client leaves its cause unhandled, and throws from its timers from then on.
  for (const event of ['unhandledrejection', 'error'])
    window.addEventListener(event, (unhandled) => unhandled.preventDefault());
  const person = { name: 'Ann', email: newAddress(), password: 'secret1' };
  const { user } = await registerUser(person);
  await saveSettings({ id: user.uid, theme: 'dark' });

  const put = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('Disk full', 'QuotaExceededError');
  });
  // Also restores storage when an assertion below fails first.
  onTestFinished(() => put.mockRestore());
  await expect(saveSettings({ id: user.uid, theme: 'light' })).rejects.toThrow('Error saving');
  // Resolves once the client has logged its fatal error; otherwise the test would time out here.
  await databaseFailure;
  put.mockRestore();

  // Storage works again, but the failed client still rejects.
  await expect(saveSettings({ id: user.uid, theme: 'light' })).rejects.toThrow('Error saving');
});
