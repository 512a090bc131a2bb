/*
 * Builds what conditions see of the caller: null without a sign-in, otherwise maps in which a
 * claim named `email` replaces the account's.
 */
import type { SignedIn } from '../accounts/tokens';
import type { RuleValue } from './rule-values';

/** The value of `request.auth`. */
export function authValue(caller: SignedIn | undefined): RuleValue {
  if (!caller) return null;
  const token = new Map<string, RuleValue>(
    Object.entries({ email: caller.email, ...caller.claims }),
  );
  return new Map<string, RuleValue>([
    ['uid', caller.uid],
    ['token', token],
  ]);
}
