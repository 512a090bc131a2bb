/*
 * Checks the caller and the submitted settings, then writes the settings to the administrator's
 * user document and claims the email domain with a record of its own. That record maps a domain to
 * one administrator, which is how a second claim is noticed. Nothing here awaits, so no other
 * request can run between looking up the holder and the commit; an await in between would break
 * that.
 */
import type { SamlSettings } from '#model/account/single-sign-on';
import type { UserDocument } from '#model/account/user';
import { membersOf, stringOr } from '#model/json';
import type { Caller } from '../accounts/tokens';
import { type DomainRecord, isDomain, parseCertificate, providerIdOf } from '../saml/providers';
import { ServiceError } from '../service-error';
import type { RecordChange, Records } from './records';

/** Stores the calling administrator's identity provider, and keeps the record of its domain in step. */
export function configureSamlProvider(records: Records, data: unknown, caller: Caller) {
  if (typeof caller !== 'object') throw new ServiceError('UNAUTHENTICATED', 'Sign in first.');
  const adminId = caller.uid;
  const admin = records.read<UserDocument>(`users/${adminId}`);
  // A missing user document has no role, so it is refused here too.
  if (admin?.role !== 'admin' || admin.isDisabled)
    throw new ServiceError('PERMISSION_DENIED', 'Only an administrator can set up single sign-on.');

  const settings = readSettings(data);
  const { emailDomain, enabled } = settings;
  const holderOf = (domain: string) => records.read<DomainRecord>(`ssoConfig/${domain}`)?.adminId;
  const holder = holderOf(emailDomain);
  if (holder && holder !== adminId)
    throw new ServiceError('ALREADY_EXISTS', 'Another organization already uses this domain.');

  const providerId = providerIdOf(adminId);
  // The commit replaces only the named top-level fields, so the rest of the user document stays,
  // while samlConfig is replaced as a whole.
  const changes: RecordChange[] = [
    { path: `users/${adminId}`, fields: { samlConfig: { ...settings, providerId } } },
    { path: `ssoConfig/${emailDomain}`, fields: { enabled, providerId, adminId } },
  ];
  const oldDomain = admin.samlConfig?.emailDomain ?? '';
  // The old record goes only if this administrator still holds it, and a stored value that is no
  // domain never becomes part of a path.
  if (oldDomain !== emailDomain && isDomain(oldDomain) && holderOf(oldDomain) === adminId)
    changes.push({ path: `ssoConfig/${oldDomain}`, isDeleted: true });
  records.commit(changes);
  return { success: true, providerId };
}

function readSettings(data: unknown): SamlSettings {
  const members = membersOf(data);
  const text = (name: keyof SamlSettings) => stringOr(members[name], '').trim();
  // Only a literal true enables the provider; the text "true" counts as false.
  const settings = {
    enabled: members.enabled === true,
    entityId: text('entityId'),
    ssoUrl: text('ssoUrl'),
    certificate: text('certificate'),
    emailDomain: text('emailDomain').toLowerCase(),
  };
  const problem = problemOf(settings);
  if (problem) throw new ServiceError('INVALID_ARGUMENT', problem);
  return settings;
}

function problemOf(settings: SamlSettings): string | undefined {
  if (!isDomain(settings.emailDomain)) return 'The email domain must look like "company.com".';
  if (!settings.entityId) return 'The entity ID is missing.';
  if (!isSecureUrl(settings.ssoUrl)) return 'The login URL must be an HTTPS address.';
  if (!parseCertificate(settings.certificate))
    return 'The certificate is not an X.509 certificate in PEM format.';
  return undefined;
}

/** Passwords are typed there, so plain HTTP is accepted only on this machine. */
function isSecureUrl(text: string): boolean {
  // Text that is no URL parses to null and so fails both comparisons.
  const url = URL.parse(text);
  if (url?.protocol === 'http:') return ['127.0.0.1', 'localhost'].includes(url.hostname);
  return url?.protocol === 'https:';
}
