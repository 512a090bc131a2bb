import { createHmac, randomBytes, randomUUID, timingSafeEqual } from 'node:crypto';
import { ServiceError } from '../service-error';
import type { CustomClaims } from './custom-claims';
import type { Account } from './store';

/**
 * The sender of a request: a signed-in account, the owner (who bypasses the rules), or undefined if signed
 * out.
 */
export type Caller = SignedIn | 'owner' | undefined;

export interface SignedIn {
  readonly uid: string;
  readonly email: string;
  readonly claims?: CustomClaims;
}

interface IdClaims extends Partial<CustomClaims> {
  readonly use: 'id';
  readonly sub: string;
  readonly email: string;
  readonly session: number;
}

interface RefreshClaims {
  readonly use: 'refresh';
  readonly sub: string;
  readonly session: number;
}

interface CustomTokenClaims {
  readonly use: 'custom';
  readonly sub: string;
  readonly session: number;
}

type Claims = IdClaims | RefreshClaims | CustomTokenClaims;

/** The lifetime of an ID token, in seconds. */
export const tokenLifetime = 3600;

const customTokenLifetime = 120;

const encode = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');

/** Compares secrets in constant time. */
export const isSame = (given: Buffer, expected: Buffer) =>
  given.length === expected.length && timingSafeEqual(given, expected);

/** Issues and verifies JWTs, signed with this installation's key. */
export class Tokens {
  /** Bypasses all access rules while the cloud runs. Never sent to a page. */
  readonly ownerToken = randomBytes(32).toString('base64url');

  constructor(
    private readonly key: Buffer,
    private readonly project: string,
    private readonly claimsOf: (uid: string) => CustomClaims | undefined = () => undefined,
  ) {}

  idToken(account: Account): string {
    const now = Math.floor(Date.now() / 1000);
    return this.sign(
      { use: 'id', sub: account.uid, email: account.email, session: account.session },
      {
        ...this.claimsOf(account.uid),
        iss: `https://securetoken.google.com/${this.project}`,
        aud: this.project,
        user_id: account.uid,
        auth_time: now,
        iat: now,
        exp: now + tokenLifetime,
        // Tokens issued in the same second must differ: the client compares them after a forced refresh.
        jti: randomUUID(),
        email_verified: account.isVerified === 1,
        firebase: { identities: { email: [account.email] }, sign_in_provider: 'password' },
      },
    );
  }

  refreshToken(account: Account): string {
    return this.sign({ use: 'refresh', sub: account.uid, session: account.session });
  }

  /** Returns a short-lived token with which a client signs in to the account. */
  customToken(account: Account): string {
    const exp = Math.floor(Date.now() / 1000) + customTokenLifetime;
    return this.sign({ use: 'custom', sub: account.uid, session: account.session }, { exp });
  }

  /**
   * Identifies the caller from an `Authorization` header. An invalid token throws instead of counting as
   * signed out, so that the client refreshes it and retries.
   */
  callerOf(authorization: string | undefined): Caller {
    if (!authorization) return undefined;
    const token = authorization.replace(/^Bearer /, '');
    if (isSame(Buffer.from(token), Buffer.from(this.ownerToken))) return 'owner';
    const claims = this.read(token, 'id');
    if (!claims) throw new ServiceError('UNAUTHENTICATED', 'Missing or invalid authentication.');
    const { sub: uid, email, tenant, canManageKB = false, canPublishToKB = true } = claims;
    return { uid, email, ...(tenant && { claims: { tenant, canManageKB, canPublishToKB } }) };
  }

  /** Returns a token's claims, or undefined if its signature or use is wrong or it has expired. */
  read<Use extends Claims['use']>(
    token: string,
    use: Use,
  ): Extract<Claims, { use: Use }> | undefined {
    const end = token.lastIndexOf('.');
    const given = Buffer.from(token.slice(end + 1), 'base64url');
    if (!isSame(given, this.signature(token.slice(0, end)))) return undefined;
    const payload = token.slice(token.indexOf('.') + 1, end);
    const claims: Claims & { exp?: number } = JSON.parse(
      Buffer.from(payload, 'base64url').toString(),
    );
    if (claims.exp !== undefined && claims.exp * 1000 < Date.now()) return undefined;
    return claims.use === use ? (claims as Extract<Claims, { use: Use }>) : undefined;
  }

  private sign(claims: Claims, registered: object = {}): string {
    const text = `${encode({ alg: 'HS256', typ: 'JWT' })}.${encode({ ...registered, ...claims })}`;
    return `${text}.${this.signature(text).toString('base64url')}`;
  }

  private signature(text: string): Buffer {
    return createHmac('sha256', this.key).update(text).digest();
  }
}
