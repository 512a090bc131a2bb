/*
 * Checks which rows of the user management submenu each administrator role sees. It signs in a
 * test account, gives it the role, builds the entries from the resulting session settings and
 * compares the visible labels.
 */
import { expect, test } from 'vitest';
import { useUpdates } from '#page/hub/updates';
import { useTestCloud } from '#page/outside/testing/cloud';
import { currentSession, updateSession } from '#page/session/session';
import { pretendSignIn, testAccount } from '#page/session/testing/sign-in';
import { currentTranslation, setLanguage } from '#page/ui/text/translation';
import { accountEntries } from './account-entries';

test.each([
  ['admin', ['Users', 'SSO / SAML', 'Billing']],
  ['superadmin', ['Users']],
] as const)('the account menu offers the %s only tabs that the console has', (role, expected) => {
  useTestCloud();
  // The expected labels are English, so the language must be set before the translation is read.
  setLanguage('en');
  pretendSignIn('anna');
  updateSession({ userDocument: testAccount('anna', { role }) });
  const { t } = currentTranslation();
  const groups = accountEntries({
    t,
    user: currentSession().userSettings,
    updates: useUpdates.getState(),
  });
  const management = groups.flat().find(({ label }) => label === t('userManagement.title'));
  // A missing row, or one without a submenu, gives an empty list, and the comparison then fails.
  const entries = management && 'entries' in management ? management.entries : [];
  // An entry without isShown counts as shown, as its type says. The Users row relies on this.
  const shown = entries.filter(({ isShown = true }) => isShown).map(({ label }) => label);
  expect(shown).toEqual(expected);
});
