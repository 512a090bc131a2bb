/*
 * Signs users in through the SAML identity provider of their email domain. The domain lookup
 * yields the provider and tenant administrator that the login needs; the desktop window then
 * returns an ID token, which a cloud function exchanges for a Firebase custom token. Auth events
 * stay deferred from the opening of the window until the account is admitted or signed out again,
 * so subscribers never see a refused user.
 */
import { signInWithCustomToken, signOut } from 'firebase/auth';
import { doc, getDoc } from 'firebase/firestore';
import type { SamlSettings } from '#model/account/single-sign-on';
import type { UserDocument } from '#model/account/user';
import { desktop, isAvailable } from '../../desktop';
import { getFirebaseAuth, getFirestoreDb } from '../client';
import { callFunction } from '../functions';
import { reportSignIn } from '../logs/analytics';
import { codeOf } from './account-error';
import { admit } from './admission';
import { deferAuthEvents, signedInUser } from './auth-events';
import type { SignIn } from './registration';
import { getSettings } from './user-documents';

interface Exchange {
  readonly customToken: string;
  /** Whether the account has just been created. */
  readonly provisioned: boolean;
  readonly provisionedSettings?: UserDocument;
}

/** The publicly readable SSO configuration of an email domain. */
interface SsoDomain {
  readonly enabled?: boolean;
  readonly providerId?: string;
  readonly adminId?: string;
}

export interface SsoProvider {
  readonly providerId: string;
  readonly adminId: string;
}

/** Finds the identity provider of an address's organisation. */
export async function lookupSSOProvider(email: string): Promise<SsoProvider | undefined> {
  const domain = email.split('@')[1]?.toLowerCase();
  if (!domain) return undefined;
  const { enabled, providerId, adminId } = (await getSSODomainConfig(domain)) ?? {};
  // A disabled or incomplete configuration counts as none, since the login needs both ids.
  return enabled && providerId && adminId ? { providerId, adminId } : undefined;
}

async function getSSODomainConfig(domain: string): Promise<SsoDomain | undefined> {
  try {
    return (await getDoc(doc(getFirestoreDb(), 'ssoConfig', domain))).data();
  } catch (error) {
    console.error('Error getting SSO domain config:', error);
    // Rethrown so that a lost connection is not mistaken for a domain without SSO, which is how
    // other errors read.
    if (codeOf(error) === 'unavailable') throw error;
    return undefined;
  }
}

/** Signs in through the provider's window. A first sign-in creates the account in the provider's tenant. */
export function loginWithSSO({ providerId, adminId }: SsoProvider): Promise<SignIn> {
  return deferAuthEvents(async () => {
    if (!isAvailable('ssoLogin'))
      throw new Error('SSO login is only available in the desktop application.');
    const answer = await desktop.ssoLogin({ providerId });
    if (!answer.success) throw new Error(answer.error || 'SSO login cancelled');
    const { idToken } = answer;
    return signInAfter(await callFunction<Exchange>('exchangeSSOToken', { idToken, adminId }));
  });
}

async function signInAfter(exchange: Exchange): Promise<SignIn> {
  const auth = getFirebaseAuth();
  // Outside the `try`: a rejected token throws without signing out the previous user.
  const { user } = await signInWithCustomToken(auth, exchange.customToken);
  try {
    // Spares a read for a new account; without these settings, the stored document is read.
    const provisioned = exchange.provisioned ? exchange.provisionedSettings : undefined;
    const found = provisioned ?? (await getSettings(user.uid));
    if (!found) throw new Error('Could not load user settings after SSO login.');
    // Use this result, not `found`: it may be a newer copy from the server.
    const settings = await admit(found);
    reportSignIn(user.uid, 'login', { method: 'saml_sso' });
    return { user: signedInUser(user), settings };
  } catch (error) {
    console.error('[authService] SSO login error. Signing out.');
    await signOut(auth);
    throw error;
  }
}

/** Stores the identity provider of the signed-in administrator. */
export function configureSamlProvider(
  settings: SamlSettings,
): Promise<{ readonly success?: boolean } | null> {
  // The answer is passed on unchecked, so callers must handle null or a missing `success`.
  return callFunction('configureSamlProvider', settings);
}
