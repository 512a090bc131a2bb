/*
 * Turns a one-time sign-in token into a custom token for an account. The token is redeemed and
 * checked against the provider now stored for the tenant; then an account with the same email is
 * either confirmed as belonging to the tenant or created along with its user document. Finally the
 * address is remembered for the tenant, which later lets a deleted or disabled user be recognized
 * after their account is gone.
 */
import { createMemberDocument } from '#model/account/member';
import type { UserChange, UserDocument } from '#model/account/user';
import { membersOf, stringOr } from '#model/json';
import { unusablePassword } from '../accounts/password';
import { type Account, type AccountStore, newUid } from '../accounts/store';
import type { Tokens } from '../accounts/tokens';
import { enabledProvider, providerIdOf } from '../saml/providers';
import type { Identity, SignIns } from '../saml/sign-ins';
import { ServiceError } from '../service-error';
import type { MemberAddresses } from './member-addresses';
import type { Records } from './records';

export interface ExchangeServices {
  readonly addresses: MemberAddresses;
  readonly records: Records;
  readonly accounts: AccountStore;
  readonly tokens: Tokens;
  readonly signIns: SignIns;
}

const refusal = (message: string) => new ServiceError('PERMISSION_DENIED', message);
const REMOVED = 'This account has been removed. Contact your administrator.';

/** Exchanges the token of a provider's sign-in for a custom token of an account in that provider's tenant. */
export class TokenExchange {
  constructor(private readonly services: ExchangeServices) {}

  exchange(data: unknown) {
    const { accounts, addresses, tokens } = this.services;
    const members = membersOf(data);
    const adminId = stringOr(members.adminId, '');
    const identity = this.verify(stringOr(members.idToken, ''), adminId);
    const existing = accounts.byEmail(identity.email);
    if (existing) this.assertInTenant(existing, adminId);
    const { account, document } = existing
      ? { account: existing, document: undefined }
      : this.provision(identity, adminId);
    // During provisioning the account does not exist yet when its document is committed, so the
    // subscription in MemberAddresses cannot record the address; this call does.
    addresses.remember(adminId, identity.email, account.uid);
    return {
      customToken: tokens.customToken(account),
      provisioned: !existing,
      provisionedSettings: document,
    };
  }

  private verify(token: string, adminId: string): Identity {
    // Redeeming comes first, so a token is spent even if a later check refuses it.
    const identity = this.services.signIns.redeem(token);
    if (!identity)
      throw new ServiceError('UNAUTHENTICATED', 'This sign-in has expired or was already used.');
    const provider = enabledProvider(this.services.records, providerIdOf(adminId));
    // The administrator may have replaced the provider since the sign-in began.
    const trusted = ['providerId', 'entityId', 'certificate'] as const;
    if (!provider || trusted.some((name) => provider[name] !== identity.provider[name]))
      throw refusal("This sign-in does not come from the organization's enabled provider.");
    // The comparison is exact and the domain is stored in lower case, so the email must arrive in
    // lower case too.
    if (identity.email.split('@')[1] !== provider.emailDomain)
      throw refusal("This email address does not belong to the organization's domain.");
    return identity;
  }

  private assertInTenant({ uid }: Account, adminId: string): void {
    const user = this.user(uid);
    // Deleting a user removes the document and keeps the account.
    if (!user) throw refusal(REMOVED);
    // The administrator passes by id, since only documents with the role 'user' count as members.
    const isMember = user.role === 'user' && user.createdBy === adminId;
    if (!isMember && uid !== adminId)
      throw refusal('This account belongs to another organization.');
  }

  private provision(identity: Identity, adminId: string) {
    const { accounts, records } = this.services;
    this.assertNotBarred(identity.email, adminId);
    const admin = this.user(adminId);
    if (admin?.isDisabled) throw refusal('This organization cannot add users.');
    const defaultTemplateId = records.findFlagged(`users/${adminId}/templates`, 'isGlobalDefault');
    // One uid ties the document to the account, so it must be made before either.
    const uid = newUid();
    const document: UserChange = {
      ...createMemberDocument(identity, { adminId, admin, defaultTemplateId }),
      id: uid,
    };
    // The document first: after a crash in between, an account without one would count as deleted for good.
    records.commit([{ path: `users/${uid}`, fields: document }]);
    accounts.create(identity.email, unusablePassword(), uid);
    return { account: accounts.change(uid, { name: identity.name, isVerified: 1 }), document };
  }

  /** A deleted or disabled user must not get a new account by renaming or deleting the old one. */
  private assertNotBarred(email: string, adminId: string): void {
    const earlier = this.services.addresses.lastHolder(adminId, email);
    // An address that nobody in this tenant has held bars nobody.
    if (!earlier) return;
    // An earlier holder who is still active does not block the address. A missing isApproved does
    // not block it either; only false does.
    const user = this.user(earlier);
    if (!user || user.isDisabled || user.isApproved === false) throw refusal(REMOVED);
  }

  private user(uid: string) {
    return this.services.records.read<UserDocument>(`users/${uid}`);
  }
}
