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

/** Throws if the account is disabled or not approved. A document without the flag counts as approved. */
export function assertMaySignIn({ isDisabled, isApproved }: Partial<UserDocument>): void {
  if (isDisabled)
    throw new AccountError(
      'auth/disabled-account',
      'This account has been disabled by an administrator.',
    );
  if (isApproved === false)
    throw new AccountError('auth/account-not-approved', 'This account is not approved yet.');
}

/** Returns the code of a Firebase error or an AccountError. */
export function codeOf(error: unknown): string | undefined {
  return error instanceof Error && 'code' in error && typeof error.code === 'string'
    ? error.code
    : undefined;
}
