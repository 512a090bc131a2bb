import { doc, getDoc } from 'firebase/firestore';
import { getFirestoreDb } from './client';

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
  return enabled && providerId && adminId ? { providerId, adminId } : undefined;
}

async function getSSODomainConfig(domain: string): Promise<SsoDomain | undefined> {
  try {
    return (await getDoc(doc(getFirestoreDb(), 'ssoConfig', domain))).data();
  } catch (error) {
    console.error('Error getting SSO domain config:', error);
    return undefined;
  }
}

export function loginWithSSO(_provider: SsoProvider): Promise<never> {
  return Promise.reject(new Error('Corporate single sign-on is not available yet.'));
}
