/*
 * Turns unvalidated request bodies into changes of accounts, sessions and link codes, through one
 * table of methods behind `call`. A token holds the session number of its account and counts only
 * while the stored number is equal, so raising the number ends all older sessions at once. An
 * emailed code takes the place of a token for a password reset or an address change, and is
 * removed once it has done its work. Refusals are thrown as `AuthError`; other errors pass
 * through. Failed sign-ins are counted in memory, so a restart forgets them.
 */
import type { Mail } from './mail';
import { verifyPassword, hashPassword } from './password';
import type { AccountStore, Account, MailCode } from './store';
import { tokenLifetime, type Caller, type Tokens } from './tokens';

/** An error whose message the auth client maps to one of its codes, e.g. "auth/email-already-in-use". */
export class AuthError extends Error {
  /**
   * The code is 400 for every refusal, so clients can tell them apart only by the message.
   */
  get body() {
    const { message } = this;
    return {
      error: { code: 400, message, errors: [{ message, domain: 'global', reason: 'invalid' }] },
    };
  }
}

export type RequestBody = Readonly<Record<string, unknown>>;
type Method = (body: RequestBody, caller: Caller) => object | Promise<object>;

const linkLifetimeMs = 3_600_000;
const maxFailedAttempts = 10;
/**
 * Runs from the last counted attempt. Ten failures raise the count to 10; the eleventh attempt is
 * refused without being counted, so it doesn't prolong the wait of five minutes.
 */
const lockoutMs = 300_000;

/**
 * A value of another type counts as absent: the number 42 gives undefined.
 */
function text(body: RequestBody, name: string): string | undefined {
  const value = body[name];
  return typeof value === 'string' ? value : undefined;
}

function emailIn(body: RequestBody, name = 'email'): string {
  const email = text(body, name)?.toLowerCase();
  if (!email) throw new AuthError('MISSING_EMAIL');
  if (!/^[^@\s]+@[^@\s]+\.[^@\s]+$/.test(email)) throw new AuthError('INVALID_EMAIL');
  return email;
}

/**
 * An empty string counts as missing. Five characters are too weak, six are enough.
 */
function newPasswordIn(body: RequestBody, name = 'password'): string {
  const password = text(body, name);
  if (!password) throw new AuthError('MISSING_PASSWORD');
  if (password.length < 6)
    throw new AuthError('WEAK_PASSWORD : Password should be at least 6 characters');
  return password;
}

/** Handles the auth client's requests: accounts, sessions and email link codes. */
export class AccountRequests {
  /**
   * Keyed by lower-case email, whether or not an account has it. An entry past its `until` stays
   * in the map but counts as zero.
   */
  private readonly failures = new Map<string, { count: number; until: number }>();

  constructor(
    private readonly accounts: AccountStore,
    private readonly tokens: Tokens,
    private readonly send: (mail: Mail) => void,
    private readonly linkTo: (code: string) => string,
  ) {}

  /**
   * Requests name their method, so this list is also the limit of what they can reach: `findLink`
   * or an inherited property is not callable by name.
   */
  private readonly methods: ReadonlyMap<string, Method> = new Map<string, Method>([
    ['signUp', (body) => this.signUp(body)],
    ['signInWithPassword', (body) => this.signIn(body)],
    ['signInWithCustomToken', (body) => this.signInWithCustomToken(body)],
    ['lookup', (body, caller) => this.lookUp(body, caller)],
    ['update', (body) => this.update(body)],
    ['delete', (body) => this.remove(body)],
    ['sendOobCode', (body) => this.mailLink(body)],
    ['resetPassword', (body) => this.resetPassword(body)],
  ]);

  /** `accounts:METHOD` of the identity service. */
  async call(name: string, body: RequestBody, caller?: Caller): Promise<object> {
    const method = this.methods.get(name);
    if (!method) throw new AuthError('OPERATION_NOT_ALLOWED');
    // As `call` is async, an error thrown directly by a synchronous method also reaches the caller
    // as a rejection.
    return method(body, caller);
  }

  /** Exchanges a refresh token for a new ID token. */
  refresh(body: RequestBody): object {
    const claims = this.tokens.read(text(body, 'refresh_token') ?? '', 'refresh');
    // Only this error makes the client sign out. The token may be from a cloud that was deleted.
    if (!claims) throw new AuthError('TOKEN_EXPIRED');
    // Refresh tokens are signed without an expiry, so it is the session number that ends them.
    const account = this.inSession(claims.sub, claims.session);
    const session = this.session(account);
    return {
      access_token: session.idToken,
      id_token: session.idToken,
      refresh_token: session.refreshToken,
      expires_in: session.expiresIn,
      token_type: 'Bearer',
      user_id: account.uid,
    };
  }

  /** Looks up an emailed link. Returns undefined if it was used or has expired. */
  findLink(code: string): MailCode | undefined {
    return this.accounts.findCode(code);
  }

  private async signUp(body: RequestBody): Promise<object> {
    const email = emailIn(body);
    const password = await hashPassword(newPasswordIn(body));
    // Nothing is awaited between this check and the insert, so no other request in this process
    // can take the address in between. The slow hashing has to stay ahead of it.
    this.assertEmailAvailable(email);
    const account = this.accounts.create(email, password);
    return { ...this.session(account), localId: account.uid, email };
  }

  private async signIn(body: RequestBody): Promise<object> {
    const email = emailIn(body);
    const failed = this.failures.get(email);
    const recent = failed && failed.until > Date.now() ? failed.count : 0;
    if (recent >= maxFailedAttempts)
      throw new AuthError(
        'TOO_MANY_ATTEMPTS_TRY_LATER : Access to this account has been temporarily disabled due to many failed login attempts.',
      );
    // Count before the slow check, so that concurrent attempts are not counted as one.
    this.failures.set(email, { count: recent + 1, until: Date.now() + lockoutMs });
    const found = this.accounts.byEmail(email);
    // An unknown address and a wrong password give the same error.
    if (!found || !(await verifyPassword(text(body, 'password') ?? '', found.password)))
      throw new AuthError('INVALID_LOGIN_CREDENTIALS');
    // Success clears the count, so only failures in a row lead to a lockout.
    this.failures.delete(email);
    const account = this.accounts.change(found.uid, { signedInAt: Date.now() });
    return {
      ...this.session(account),
      localId: account.uid,
      email,
      displayName: account.name ?? '',
      registered: true,
    };
  }

  private signInWithCustomToken(body: RequestBody): object {
    const claims = this.tokens.read(text(body, 'token') ?? '', 'custom');
    if (!claims) throw new AuthError('INVALID_CUSTOM_TOKEN');
    const { uid } = this.inSession(claims.sub, claims.session);
    return this.session(this.accounts.change(uid, { signedInAt: Date.now() }));
  }

  /** Returns the caller's account. The owner can look up any account by email. */
  private lookUp(body: RequestBody, caller: Caller): object {
    const account = caller === 'owner' ? this.accounts.byEmail(emailIn(body)) : this.signedIn(body);
    // Only the owner's lookup can come up empty, as `signedIn` throws instead. An unknown email is
    // answered with an empty object, not an error.
    if (!account) return {};
    const { email } = account;
    return {
      users: [
        {
          localId: account.uid,
          email,
          emailVerified: account.isVerified === 1,
          displayName: account.name ?? undefined,
          lastLoginAt: String(account.signedInAt),
          createdAt: String(account.createdAt),
          providerUserInfo: [{ providerId: 'password', email, federatedId: email, rawId: email }],
        },
      ],
    };
  }

  private async update(body: RequestBody): Promise<object> {
    const code = text(body, 'oobCode');
    // The code is the whole proof here: no ID token is needed, and the other fields are ignored.
    if (code !== undefined) return this.changeEmail(code);
    const password =
      body.password === undefined ? undefined : await hashPassword(newPasswordIn(body));
    // Read after the hash is awaited, because unchanged fields are written back from this row. An
    // earlier read could overwrite a change made in the meantime.
    const old = this.signedIn(body);
    const email = body.email === undefined ? old.email : emailIn(body);
    if (email !== old.email) this.assertEmailAvailable(email);
    // Sending the current address again is no change: the sessions and the verification are kept,
    // as with a new display name.
    const endsSessions = password !== undefined || email !== old.email;
    const account = this.accounts.change(old.uid, {
      email,
      name: text(body, 'displayName') ?? old.name,
      password: password ?? old.password,
      isVerified: email === old.email ? old.isVerified : 0,
      session: old.session + (endsSessions ? 1 : 0),
    });
    // The tokens come from the changed account, so the client that made the change stays signed
    // in. If the session went from 4 to 5, clients with tokens for 4 are refused.
    return {
      ...this.session(account),
      localId: account.uid,
      email,
      displayName: account.name ?? undefined,
    };
  }

  private remove(body: RequestBody): object {
    this.accounts.remove(this.signedIn(body).uid);
    return {};
  }

  private mailLink(body: RequestBody): object {
    const kind = text(body, 'requestType');
    if (kind === 'VERIFY_AND_CHANGE_EMAIL') {
      const email = emailIn(body, 'newEmail');
      const account = this.signedIn(body);
      // The address stays free to others until the link is used, so `changeEmail` checks it again.
      this.assertEmailAvailable(email);
      this.mail({ kind, uid: account.uid, email });
      return { email };
    }
    if (kind !== 'PASSWORD_RESET') throw new AuthError('OPERATION_NOT_ALLOWED');
    const email = emailIn(body);
    const account = this.accounts.byEmail(email);
    // Respond the same way for unknown emails, to prevent account enumeration.
    if (account) this.mail({ kind, uid: account.uid, email });
    return { email };
  }

  /**
   * The code is stored before the link goes out. For an address change, `email` is both the
   * recipient and the address that will be set.
   */
  private mail(link: Pick<MailCode, 'kind' | 'uid' | 'email'>): void {
    const code = this.accounts.addCode({ ...link, expiresAt: Date.now() + linkLifetimeMs });
    this.send({ kind: link.kind, to: link.email, link: this.linkTo(code) });
  }

  private async resetPassword(body: RequestBody): Promise<object> {
    const code = text(body, 'oobCode') ?? '';
    // Without a password this only tells which address and action the code belongs to, and the
    // code stays usable.
    if (body.newPassword === undefined) {
      const { email, kind } = this.link(code);
      return { email, requestType: kind };
    }
    const password = await hashPassword(newPasswordIn(body, 'newPassword'));
    // Looked up after the hashing, not before: if two requests send the same code, the later one
    // finds it removed and is refused.
    const { uid, email, kind } = this.link(code, 'PASSWORD_RESET');
    const { session } = this.account(uid);
    this.accounts.change(uid, { password, isVerified: 1, session: session + 1 });
    this.accounts.removeCode(code);
    // Ends a lockout of the link's address, so the new password works at once.
    this.failures.delete(email);
    return { email, requestType: kind };
  }

  private changeEmail(code: string): object {
    const { uid, email } = this.link(code, 'VERIFY_AND_CHANGE_EMAIL');
    const { session } = this.account(uid);
    this.assertEmailAvailable(email);
    // The raised session refuses all older tokens, and the result holds no new ones, so clients
    // have to sign in again.
    this.accounts.change(uid, { email, isVerified: 1, session: session + 1 });
    this.accounts.removeCode(code);
    return { localId: uid, email, emailVerified: true };
  }

  /**
   * Without `kind` any live code will do. With it, a code for a reset cannot confirm an address,
   * nor the reverse.
   */
  private link(code: string, kind?: MailCode['kind']): MailCode {
    const link = this.accounts.findCode(code);
    if (!link || (kind && link.kind !== kind)) throw new AuthError('INVALID_OOB_CODE');
    return link;
  }

  /**
   * The account's own address counts as taken too, which is why `update` calls this only for a
   * different one.
   */
  private assertEmailAvailable(email: string): void {
    if (this.accounts.byEmail(email)) throw new AuthError('EMAIL_EXISTS');
  }

  private account(uid: string): Account {
    const account = this.accounts.byUid(uid);
    if (!account) throw new AuthError('USER_NOT_FOUND');
    return account;
  }

  /**
   * Identifies the account by the ID token in the body, not by the `caller` from the request's
   * header.
   */
  private signedIn(body: RequestBody): Account {
    const claims = this.tokens.read(text(body, 'idToken') ?? '', 'id');
    if (!claims) throw new AuthError('INVALID_ID_TOKEN');
    return this.inSession(claims.sub, claims.session);
  }

  private inSession(uid: string, session: number): Account {
    const account = this.account(uid);
    if (account.session !== session) throw new AuthError('TOKEN_EXPIRED');
    return account;
  }

  /**
   * Both tokens copy the session number, so pass the account that `change` returned, not one read
   * before it.
   */
  private session(account: Account) {
    return {
      idToken: this.tokens.idToken(account),
      refreshToken: this.tokens.refreshToken(account),
      expiresIn: String(tokenLifetime),
    };
  }
}
