import type { TextKey, Translate } from '#locales/translate';
import { codeOf } from '#page/outside/cloud/accounts/account-error';
import { reasonOf } from '#page/ui/text/network-failure';

const minPasswordLength = 6;
const strongPasswordLength = 10;
const fullMeterLength = 12;
const wrongPasswordCodes = ['auth/wrong-password', 'auth/invalid-credential'];

export interface PasswordStrength {
  readonly level: 'weak' | 'medium' | 'strong';
  readonly percent: number;
}

export function passwordStrength({ length }: string): PasswordStrength {
  const percent = Math.min(100, (length / fullMeterLength) * 100);
  if (length < minPasswordLength) return { level: 'weak', percent };
  return { level: length < strongPasswordLength ? 'medium' : 'strong', percent };
}

/** Why a new password cannot be sent to the service, if there is a reason. */
export function newPasswordProblem(password: string, repeated: string): TextKey | undefined {
  if (password !== repeated) return 'profile.error.passwordsDontMatch';
  return password.length < minPasswordLength ? 'auth.errorWeakPassword' : undefined;
}

export function failureText(error: unknown, t: Translate): string {
  if (wrongPasswordCodes.includes(codeOf(error) ?? '')) return t('profile.error.reauthFailed');
  return (error instanceof Error && reasonOf(error)) || t('profile.error.generic');
}
