import type { TokenAnswer } from './google';

/** A token is renewed this long before it expires, so that it outlasts the request that uses it. */
const RENEWAL_MARGIN_MS = 5 * 60_000;

export interface AccessToken {
  readonly value: string;
  /** In milliseconds since the epoch. */
  readonly expiresAt: number;
}

/** Returns undefined for a refusal. A token without a lifetime counts as expired. */
export function accessTokenOf(answer: TokenAnswer | null, now: number): AccessToken | undefined {
  if (!answer?.access_token || answer.error) return undefined;
  return { value: answer.access_token, expiresAt: now + (answer.expires_in ?? 0) * 1000 };
}

export function needsRenewal({ expiresAt }: AccessToken, now: number): boolean {
  return expiresAt <= now + RENEWAL_MARGIN_MS;
}
