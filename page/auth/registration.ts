/*
 * Checks what was typed for a registration before anything is sent. The checks run in a fixed
 * order and stop at the first failure, so a problem holds the message of a single field, and
 * undefined means that all of them passed.
 */
import type { Translate } from '#locales/translate';
import { isPasswordTooShort } from '#model/account/password';

export interface RegistrationFields {
  readonly email: string;
  readonly password: string;
  readonly confirmPassword: string;
  readonly legalConsent: boolean;
}

/** Public email providers. Accounts require a business address. */
const blockedDomains: ReadonlySet<string> = new Set([
  'gmail.com',
  'hotmail.com',
  'yahoo.com',
  'outlook.com',
  'live.com',
  'icloud.com',
  'aol.com',
  'protonmail.com',
  'zoho.com',
  'yandex.com',
  'gmx.com',
  'mail.com',
  'hotmail.es',
  'yahoo.es',
  'live.es',
  'outlook.es',
]);

/** Validation messages by field. */
export type RegistrationProblem = Readonly<Partial<Record<keyof RegistrationFields, string>>>;

/** Returns the first validation error, if any. */
export function registrationProblem(
  { email, password, confirmPassword, legalConsent }: RegistrationFields,
  t: Translate,
): RegistrationProblem | undefined {
  const provider = email.split('@')[1]?.toLowerCase() ?? '';
  if (blockedDomains.has(provider)) return { email: t('auth.errorGenericEmail', { provider }) };
  if (isPasswordTooShort(password)) return { password: t('auth.errorWeakPassword') };
  if (password !== confirmPassword) return { confirmPassword: t('auth.errorPasswordMismatch') };
  if (!legalConsent) return { legalConsent: t('auth.errorLegalConsent') };
  return undefined;
}

/** Accepts digits and "+" in any order. */
export function isPhoneNumber(text: string): boolean {
  // Empty text matches too, so the number can be left out. Spaces, hyphens and brackets do not
  // match.
  return /^[0-9+]*$/.test(text);
}
