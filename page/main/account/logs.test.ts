/*
 * Checks what is written to the two logs: one access entry for each sign-in, and usage entries
 * under the right tenant. The access log is started once and listens to the real hub and session,
 * while the cloud writes are mocked and a map takes the place of the session storage.
 */
import { beforeEach, expect, test, vi } from 'vitest';

vi.mock('#page/outside/cloud/logs/logs');
vi.mock('#page/outside/desktop', () => ({ desktop: { getVersion: async () => '1.2.3' } }));

import { sampleGuide } from '#model/guide/testing/sample-guide';
import { changeHub } from '#page/hub/store';
import { addUsageEntry, logUserAccess } from '#page/outside/cloud/logs/logs';
import { beginSession, updateSession } from '#page/session/session';
import { pretendSignIn, testAccount } from '#page/session/testing/sign-in';
import { logUsage } from '#page/session/usage';
import { startAccessLog } from './access-log';

const stored = new Map<string, string>();
vi.stubGlobal('sessionStorage', {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, value: string) => stored.set(key, value),
  removeItem: (key: string) => stored.delete(key),
});
startAccessLog();

beforeEach(() => {
  vi.clearAllMocks();
  pretendSignIn('anna');
});

test('the mark is set before the write, and a sign-out that the user did not ask for clears it', async () => {
  // The access log reacts only to the change from false to true, so the flag is lowered first.
  const admit = () => {
    changeHub({ isFullyAuthenticated: false });
    changeHub({ isFullyAuthenticated: true });
  };
  admit();
  // No await comes before this line, so the mark must have been set synchronously.
  expect(stored.get('hasLoggedAccess')).toBe('true');
  // Finds the mark and logs nothing, which is why anna appears only once below.
  admit();
  beginSession(null);
  pretendSignIn('ben');
  admit();
  const logged = () => vi.mocked(logUserAccess).mock.calls.map(([event]) => event.userId);
  // Polled, because the version is awaited before the entry is written.
  await expect.poll(logged).toEqual(['anna', 'ben']);
});

// A user's entry goes to the account that created them, an administrator's to their own. Super
// administrators and people who do not own the guide log nothing.
test.each([
  ['a user', { role: 'user', createdBy: 'boss' }, 'anna', ['boss']],
  ['an administrator', { role: 'admin' }, 'anna', ['anna']],
  ['a super administrator', { role: 'superadmin' }, 'anna', []],
  ['someone who did not make the guide', { role: 'admin' }, 'ben', []],
] as const)('the tenant that usage is logged for, as %s', (_who, account, userId, tenants) => {
  updateSession({ userDocument: testAccount('anna', account) });
  logUsage('guide_created', sampleGuide({ userId }));
  expect(vi.mocked(addUsageEntry).mock.calls.map(([event]) => event.adminId)).toEqual(tenants);
});
