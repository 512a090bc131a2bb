/** What the sign-in screen remembers on this machine. Never a password. */
import { preference } from './preference';

const email = preference('veldo-remembered-email', '');
const ssoPreferred = preference('veldo-sso-preferred', false);
/** Written by earlier versions. */
const legacyPassword = preference('veldo-remembered-password', '');

export function rememberedEmail(): string {
  legacyPassword.remove();
  return email.get();
}

/** Without an address, forgets the stored one. */
export function rememberEmail(address?: string): void {
  legacyPassword.remove();
  if (address === undefined) email.remove();
  else email.set(address);
}

export function prefersSso(): boolean {
  return ssoPreferred.get();
}

export function preferSso(preferred: boolean): void {
  if (preferred) ssoPreferred.set(true);
  else ssoPreferred.remove();
}
