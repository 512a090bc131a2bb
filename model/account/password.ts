/** The accounts service refuses a shorter one. */
const minLength = 6;
const strongLength = 10;
const fullMeterLength = 12;

export interface PasswordStrength {
  readonly level: 'weak' | 'medium' | 'strong';
  readonly percent: number;
}

/**
 * Counts UTF-16 code units, so an emoji counts as at least two.
 */
export function isPasswordTooShort(password: string): boolean {
  return password.length < minLength;
}

/**
 * Level and percentage have separate scales: 9 characters fill 75 percent but rate only medium.
 */
export function passwordStrength(password: string): PasswordStrength {
  const percent = Math.min(100, (password.length / fullMeterLength) * 100);
  if (isPasswordTooShort(password)) return { level: 'weak', percent };
  return { level: password.length < strongLength ? 'medium' : 'strong', percent };
}
