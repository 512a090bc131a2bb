/** A sign-in rejected by the app itself, with a Firebase-style error code. */
export class AccountError extends Error {
  constructor(
    readonly code: 'auth/disabled-account' | 'auth/account-not-approved',
    message: string,
  ) {
    super(message);
  }
}

/** Returns the code of a Firebase error or an AccountError. */
export function codeOf(error: unknown): string | undefined {
  return error instanceof Error && 'code' in error && typeof error.code === 'string'
    ? error.code
    : undefined;
}
