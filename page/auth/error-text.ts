/*
 * Turns whatever a failed account action threw into one translated message. The exact error code
 * is looked up first, then fragments of the message text, then the network explanation, and a
 * general text ends the chain.
 */
import type { TextKey, Translate } from '#locales/translate';
import { codeOf } from '#page/outside/cloud/accounts/account-error';
import { explainNetworkErrors } from '#page/ui/text/network-failure';

/**
 * Unknown user, wrong password and invalid credential share one text, so the message does not
 * reveal which of them applied.
 */
const byCode: Readonly<Record<string, TextKey>> = {
  'auth/invalid-api-key': 'auth.errorInvalidApiKey',
  'auth/api-key-not-valid.-please-pass-a-valid-api-key.': 'auth.errorInvalidApiKey',
  'auth/disabled-account': 'auth.errorDisabledAccount',
  'auth/user-disabled': 'auth.errorDisabledAccount',
  'auth/account-not-approved': 'auth.errorNotApproved',
  'auth/user-not-found': 'auth.errorCredentials',
  'auth/wrong-password': 'auth.errorCredentials',
  'auth/invalid-credential': 'auth.errorCredentials',
  'auth/too-many-requests': 'auth.errorTooManyRequests',
  'auth/network-request-failed': 'auth.errorNetworkRequestFailed',
  'auth/email-already-in-use': 'auth.errorEmailInUse',
  'auth/weak-password': 'auth.errorWeakPassword',
  'auth/invalid-email': 'auth.errorUserNotFound',
};

/** Fallbacks for errors without a known code, matched by a substring of the message. */
const byMessage: readonly (readonly [part: string, key: TextKey])[] = [
  ['auth/requests-to-this-api', 'auth.errorApiRequestsBlocked'],
  ['popup-closed-by-user', 'auth.errorPopupClosed'],
  ['SSO login cancelled', 'auth.errorPopupClosed'],
  ['400', 'auth.errorInvalidApiKey'],
];

/** Returns the user-facing message for a failed sign-in, registration or password reset. */
export function authErrorText(error: unknown, t: Translate): string {
  if (!(error instanceof Error)) return t('auth.errorDefault');
  const { message } = error;
  const code = codeOf(error) ?? '';
  // Object.hasOwn keeps inherited names such as "constructor" from counting as codes. An unlisted
  // code goes on to the message fragments, where the first match in list order wins.
  const key = Object.hasOwn(byCode, code)
    ? byCode[code]
    : byMessage.find(([part]) => message.includes(part))?.[1];
  // With || an empty explanation also leads to the default text.
  return key ? t(key) : explainNetworkErrors(message) || t('auth.errorDefault');
}
