import type { Profile, SAML } from '@node-saml/node-saml';
import type { ServiceProvider } from '#model/account/single-sign-on';
import type { SamlConfig } from '#model/account/user';
import type { Records } from '../functions/records';
import { enabledProvider, parseCertificate } from './providers';
import { Tickets } from './tickets';

/** A person for whom a provider has vouched. */
export interface Identity {
  /** The configuration against which the response was verified. */
  readonly provider: SamlConfig;
  readonly email: string;
  readonly name: string;
}

/** Leaves time for a second factor or a password change at the provider. */
const requestLifetimeMs = 30 * 60_000;
const tokenLifetimeMs = 2 * 60_000;
const clockSkewMs = 60_000;

const claims = 'http://schemas.xmlsoap.org/ws/2005/05/identity/claims';
const emailAttributes = ['email', `${claims}/emailaddress`, 'nameID'];
const nameAttributes = [
  'displayName',
  'http://schemas.microsoft.com/identity/claims/displayname',
  'urn:oid:2.16.840.1.113730.3.1.241',
  'name',
  `${claims}/name`,
];

/** The SAML service provider: sends requests, verifies responses and issues a single-use token for each. */
export class SignIns {
  /** By relay state. Each has its own client, which knows only the id of its own request. */
  private readonly requests = new Tickets<{ client: SAML; provider: SamlConfig }>(
    requestLifetimeMs,
  );
  private readonly identities = new Tickets<Identity>(tokenLifetimeMs);

  constructor(private readonly records: Records) {}

  /** Returns the provider's sign-in URL with a new request. */
  async start(providerId: string, serviceProvider: ServiceProvider): Promise<string> {
    const provider = enabledProvider(this.records, providerId);
    if (!provider) throw new Error('Single sign-on is not enabled for this organization.');
    const client = await createClient(provider, serviceProvider);
    return client.getAuthorizeUrlAsync(this.requests.issue({ client, provider }), {});
  }

  /** Verifies a provider's response and returns the token for `redeem`. */
  async finish(relayState: string, response: string): Promise<string> {
    const request = this.requests.redeem(relayState);
    if (!request) throw new Error('This sign-in has expired or was already used. Try again.');
    const { profile } = await request.client.validatePostResponseAsync({ SAMLResponse: response });
    if (!profile) throw new Error('The identity provider did not sign anybody in.');
    const email = textsOf(profile, emailAttributes).find((text) => /^[^@\s]+@[^@\s]+$/.test(text));
    if (!email) throw new Error('The identity provider sent no email address.');
    const [name = email.slice(0, email.indexOf('@'))] = textsOf(profile, nameAttributes);
    return this.identities.issue({ provider: request.provider, email: email.toLowerCase(), name });
  }

  redeem(token: string): Identity | undefined {
    return this.identities.redeem(token);
  }
}

async function createClient(provider: SamlConfig, { callbackUrl, spEntityId }: ServiceProvider) {
  const saml = await import('@node-saml/node-saml');
  return new saml.SAML({
    callbackUrl,
    issuer: spEntityId,
    audience: spEntityId,
    entryPoint: provider.ssoUrl,
    idpIssuer: provider.entityId,
    idpCert: parseCertificate(provider.certificate) ?? '',
    // Providers sign the response, the assertion or both. The library always requires one of them.
    wantAuthnResponseSigned: false,
    wantAssertionsSigned: false,
    validateInResponseTo: saml.ValidateInResponseTo.always,
    requestIdExpirationPeriodMs: requestLifetimeMs,
    acceptedClockSkewMs: clockSkewMs,
    // The provider's cookies outlive a sign-out here, and would let the next person in as the last one.
    forceAuthn: true,
    // The default asks for a password, which providers refuse after any other method.
    disableRequestedAuthnContext: true,
  });
}

function textsOf(profile: Profile, attributes: readonly string[]): string[] {
  return attributes
    .map((attribute) => profile[attribute])
    .filter((value) => typeof value === 'string')
    .map((text) => text.trim())
    .filter(Boolean);
}
