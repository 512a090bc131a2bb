import type { UserDocument } from '#model/account/user';

/** A sign-in rejected by the app itself, with a Firebase-style error code. */
class AccountError extends Error {
  constructor(
    readonly code: 'auth/disabled-account' | 'auth/account-not-approved',
    message: string,
  ) {
    super(message);
  }
}

/** Returns the error for an account that is disabled or not approved. Without the flag it counts as approved. */
export function refusalOf({ isDisabled, isApproved }: Partial<UserDocument>): Error | undefined {
  if (isDisabled)
    return new AccountError(
      'auth/disabled-account',
      'This account has been disabled by an administrator.',
    );
  if (isApproved === false)
    return new AccountError('auth/account-not-approved', 'This account is not approved yet.');
  return undefined;
}

/** Returns the code of a Firebase error or an AccountError. */
export function codeOf(error: unknown): string | undefined {
  return error instanceof Error && 'code' in error && typeof error.code === 'string'
    ? error.code
    : undefined;
}
