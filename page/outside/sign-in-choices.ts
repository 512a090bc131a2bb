/** What the sign-in screen keeps on this machine. No password ever. */
const emailKey = 'veldo-remembered-email';
const ssoKey = 'veldo-sso-preferred';
/** Written by earlier versions. */
const passwordKey = 'veldo-remembered-password';

export function rememberedEmail(): string {
  localStorage.removeItem(passwordKey);
  return localStorage.getItem(emailKey) ?? '';
}

/** Without an address, forgets the one that was kept. */
export function rememberEmail(email?: string): void {
  localStorage.removeItem(passwordKey);
  if (email === undefined) localStorage.removeItem(emailKey);
  else localStorage.setItem(emailKey, email);
}

export function prefersSso(): boolean {
  return localStorage.getItem(ssoKey) === 'true';
}

export function preferSso(preferred: boolean): void {
  if (preferred) localStorage.setItem(ssoKey, 'true');
  else localStorage.removeItem(ssoKey);
}
