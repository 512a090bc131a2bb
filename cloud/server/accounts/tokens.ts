import { createHmac, randomBytes, randomUUID, timingSafeEqual } from 'node:crypto';
import { Refusal } from '../refusal';
import type { Account } from './store';

/** Who asks: a signed-in account, the owner of the data (whom no access rule holds back), or nobody. */
export type Caller = SignedIn | 'owner' | undefined;

export interface SignedIn {
  readonly uid: string;
  readonly email: string;
}

interface IdClaims {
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

type Claims = IdClaims | RefreshClaims;

/** How long an ID token holds, in seconds. */
export const tokenLifetime = 3600;

const encode = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');

const isSame = (given: Buffer, expected: Buffer) =>
  given.length === expected.length && timingSafeEqual(given, expected);

/** Ordinary web tokens, signed with a key of this installation, so that the account that they name can be trusted. */
export class Tokens {
  /** Lets its bearer past every access rule while the cloud runs; it goes to no page. */
  readonly ownerToken = randomBytes(32).toString('base64url');

  constructor(
    private readonly key: Buffer,
    private readonly project: string,
  ) {}

  idToken(account: Account): string {
    const now = Math.floor(Date.now() / 1000);
    return this.sign(
      { use: 'id', sub: account.uid, email: account.email, session: account.session },
      {
        iss: `https://securetoken.google.com/${this.project}`,
        aud: this.project,
        user_id: account.uid,
        auth_time: now,
        iat: now,
        exp: now + tokenLifetime,
        // Two tokens of one second must still differ: a client that forces a new one compares them.
        jti: randomUUID(),
        email_verified: account.isVerified === 1,
        firebase: { identities: { email: [account.email] }, sign_in_provider: 'password' },
      },
    );
  }

  refreshToken(account: Account): string {
    return this.sign({ use: 'refresh', sub: account.uid, session: account.session });
  }

  /**
   * Who sent a request with this `Authorization` header. A token that does not hold is refused, not taken for
   * nobody: the client then fetches a new one and tries again.
   */
  callerOf(authorization: string | undefined): Caller {
    if (!authorization) return undefined;
    const token = authorization.replace(/^Bearer /, '');
    if (isSame(Buffer.from(token), Buffer.from(this.ownerToken))) return 'owner';
    const claims = this.read(token, 'id');
    if (!claims) throw new Refusal('UNAUTHENTICATED', 'Missing or invalid authentication.');
    return { uid: claims.sub, email: claims.email };
  }

  /** The claims of a token that this installation signed for this use and that still holds. */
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
