/*
 * Chooses the texts for a password that breaks a rule and for a save that failed.
 */
import type { TextKey, Translate } from '#locales/translate';
import { isPasswordTooShort } from '#model/account/password';
import { codeOf } from '#page/outside/cloud/accounts/account-error';
import { reasonOf } from '#page/ui/text/network-failure';

const wrongPasswordCodes = ['auth/wrong-password', 'auth/invalid-credential'];

/** Why a new password cannot be sent to the service, if there is a reason. */
export function newPasswordProblem(password: string, repeated: string): TextKey | undefined {
  // Comes first, so "short" and "other" are reported as different and not as too short.
  if (password !== repeated) return 'profile.error.passwordsDontMatch';
  return isPasswordTooShort(password) ? 'auth.errorWeakPassword' : undefined;
}

export function failureText(error: unknown, t: Translate): string {
  // Both codes give the same text. An error without a code becomes an empty string, which is not
  // in the list.
  if (wrongPasswordCodes.includes(codeOf(error) ?? '')) return t('profile.error.reauthFailed');
  return (error instanceof Error && reasonOf(error)) || t('profile.error.generic');
}
