/** A refusal of this program, with a code like those of the cloud. */
export class AccountError extends Error {
  constructor(
    readonly code: 'auth/disabled-account' | 'auth/account-not-approved',
    message: string,
  ) {
    super(message);
  }
}

/** The code of a refusal, the cloud's or our own. */
export function codeOf(error: unknown): string | undefined {
  return error instanceof Error && 'code' in error && typeof error.code === 'string'
    ? error.code
    : undefined;
}
