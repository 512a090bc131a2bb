/*
 * Tests the parts of signing in that need no screen: turning a caught error into a text, finding
 * the first problem of a registration, and checking telephone numbers.
 */
import { expect, test } from 'vitest';
import type { Translate } from '#locales/translate';
import { authErrorText } from './error-text';
import { isPhoneNumber, registrationProblem } from './registration';

/**
 * Returns the key followed by its values as JSON, so a test sees which text was chosen and what
 * was filled in, whatever the wording in a language.
 */
const t = ((key: string, ...values: readonly unknown[]) =>
  [key, ...values.map((value) => JSON.stringify(value))].join(' ')) as Translate;

/**
 * Without a code, Object.assign gets undefined, which it ignores, and the result is a plain Error.
 */
const failure = (code: string | undefined, message: string) =>
  Object.assign(new Error(message), code && { code });

/**
 * Some rows fit two rules and so fix their order: 'auth/wrong-password' with the message '400' has
 * to give the credentials text, although a bare 400 is read as an invalid API key. The last row is
 * not an Error at all.
 */
const failures: [why: string, error: unknown, text: string][] = [
  ['a wrong password', failure('auth/invalid-credential', 'x'), 'auth.errorCredentials'],
  [
    'a known code before its message',
    failure('auth/wrong-password', '400'),
    'auth.errorCredentials',
  ],
  ['a bare status', failure(undefined, 'HTTP 400'), 'auth.errorInvalidApiKey'],
  [
    'requests blocked by the key',
    failure('auth/requests-to-this-api-x-are-blocked.', 'auth/requests-to-this-api-x 400'),
    'auth.errorApiRequestsBlocked',
  ],
  ['a closed window', failure(undefined, 'SSO login cancelled'), 'auth.errorPopupClosed'],
  [
    'its own message',
    failure('auth/other', 'User settings not found.'),
    'User settings not found.',
  ],
  ['no message', failure(undefined, ''), 'auth.errorDefault'],
  ['no error', 'text', 'auth.errorDefault'],
];

test.each(failures)('%s', (_why, error, text) => {
  expect(authErrorText(error, t)).toBe(text);
});

test('registration validation reports the first error', () => {
  const good = {
    email: 'ann@firm.example',
    password: 'secret1',
    confirmPassword: 'secret1',
    legalConsent: true,
  };
  // Starts from a valid registration and spoils one or two fields. With two, only the earlier
  // check may report: the email hides the short password, and the mismatch hides the missing
  // consent.
  const problem = (change: object) => registrationProblem({ ...good, ...change }, t);
  expect(problem({})).toBeUndefined();
  expect(problem({ email: 'ann@Gmail.COM', password: 'x' })).toEqual({
    email: 'auth.errorGenericEmail {"provider":"gmail.com"}',
  });
  // The whole domain is compared, so a subdomain of a refused provider passes.
  expect(problem({ email: 'ann@post.gmail.com' })).toBeUndefined();
  expect(problem({ password: 'short' })).toEqual({ password: 'auth.errorWeakPassword' });
  expect(problem({ confirmPassword: 'Secret1', legalConsent: false })).toEqual({
    confirmPassword: 'auth.errorPasswordMismatch',
  });
  expect(problem({ legalConsent: false })).toEqual({ legalConsent: 'auth.errorLegalConsent' });
});

test('a telephone number has only digits and plus signs', () => {
  // The empty string is accepted, which lets the field be cleared, and a plus sign may stand
  // anywhere, as in '00+1'.
  expect(['', '+34600', '00+1', '6 0', 'a', '6-0'].map(isPhoneNumber)).toEqual([
    true,
    true,
    true,
    false,
    false,
    false,
  ]);
});
