import { X509Certificate } from 'node:crypto';
import type { SamlConfig, UserDocument } from '#model/account/user';
import type { Records } from '../functions/records';

/** The publicly readable record `ssoConfig/{domain}`. */
export interface DomainRecord {
  readonly enabled: boolean;
  readonly providerId: string;
  readonly adminId: string;
}

const domainPattern = /^(?=.{1,253}$)[a-z\d-]+(\.[a-z\d-]+)+$/;

export const isDomain = (text: unknown) => typeof text === 'string' && domainPattern.test(text);

/** Each administrator has one provider. */
export const providerIdOf = (adminId: string) => `saml.${adminId}`;

/** Returns the configuration of an enabled provider. */
export function enabledProvider(records: Records, providerId: string): SamlConfig | undefined {
  const adminId = /^saml\.(\w+)$/.exec(providerId)?.[1];
  const config = adminId && records.read<UserDocument>(`users/${adminId}`)?.samlConfig;
  if (!config || !isDomain(config.emailDomain)) return undefined;
  // Clients could write `samlConfig` in earlier versions, but never the domain's record.
  const record = records.read<DomainRecord>(`ssoConfig/${config.emailDomain}`);
  return record?.enabled && record.providerId === providerId ? config : undefined;
}

/** Accepts PEM, or the bare Base64 of provider metadata. Returns PEM, or undefined if it is no certificate. */
export function parseCertificate(text: string): string | undefined {
  try {
    const base64 = text.replaceAll(/-----(BEGIN|END) CERTIFICATE-----/g, '');
    return new X509Certificate(Buffer.from(base64, 'base64')).toString();
  } catch {
    return undefined;
  }
}
