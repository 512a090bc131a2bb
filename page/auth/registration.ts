import type { TextKey, Translate } from '#locales/translate';
import type { Tone } from '#page/ui/notices';

export interface RegistrationFields {
  readonly email: string;
  readonly password: string;
  readonly confirmPassword: string;
  readonly legalConsent: boolean;
}

/** Public mail services: an account belongs to a business address. */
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

const shortestPassword = 6;

/** What is wrong with which field, in words. */
export type RegistrationProblem = Readonly<Partial<Record<keyof RegistrationFields, string>>>;

/** The first thing that is wrong with a registration. */
export function registrationProblem(
  { email, password, confirmPassword, legalConsent }: RegistrationFields,
  t: Translate,
): RegistrationProblem | undefined {
  const provider = email.split('@')[1]?.toLowerCase() ?? '';
  if (blockedDomains.has(provider)) return { email: t('auth.errorGenericEmail', { provider }) };
  if (password.length < shortestPassword) return { password: t('auth.errorWeakPassword') };
  if (password !== confirmPassword) return { confirmPassword: t('auth.errorPasswordMismatch') };
  if (!legalConsent) return { legalConsent: t('auth.errorLegalConsent') };
  return undefined;
}

/** Digits and "+" in any order; a change to anything else is dropped. */
export function isPhoneNumber(text: string): boolean {
  return /^[0-9+]*$/.test(text);
}

export interface PasswordStrength {
  readonly tone: Tone;
  readonly text: TextKey;
  /** Of the bar, 0 to 1. */
  readonly filled: number;
}

export function passwordStrength({ length }: string): PasswordStrength {
  const filled = Math.min(length / 12, 1);
  if (length < shortestPassword) return { tone: 'danger', text: 'auth.errorWeakPassword', filled };
  if (length < 10) return { tone: 'warning', text: 'profile.passwordStrength.medium', filled };
  return { tone: 'success', text: 'profile.passwordStrength.strong', filled };
}
