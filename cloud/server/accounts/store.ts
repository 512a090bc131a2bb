/*
 * Keeps accounts and link codes in two SQL tables, using synchronous calls, so a caller can check
 * and then write without another request coming between. Rows are returned as they are, so the
 * columns must be named like the fields of the interfaces. Expired codes are ignored when read and
 * deleted when the next code is added. Whether a session or a code permits a change is for the
 * caller to decide; the store itself guards only the uniqueness of uids, emails and codes.
 */
import { randomBytes } from 'node:crypto';
import type { Database } from '../database';

export interface Account {
  readonly uid: string;
  readonly email: string;
  readonly name: string | null;
  /** The result of `hashPassword`. */
  readonly password: string;
  /** 1 once the user has opened a link sent to this address. */
  readonly isVerified: 0 | 1;
  readonly createdAt: number;
  /**
   * In milliseconds, and equal to `createdAt` until the first sign-in after the account was
   * created.
   */
  readonly signedInAt: number;
  /** Incremented on every password or email change, which invalidates older tokens. */
  readonly session: number;
}

export type MailKind = 'PASSWORD_RESET' | 'VERIFY_AND_CHANGE_EMAIL';

/** The action behind an emailed link. */
export interface MailCode {
  readonly code: string;
  readonly kind: MailKind;
  readonly uid: string;
  /** The recipient; for an email change, the new address. */
  readonly email: string;
  readonly expiresAt: number;
}

/**
 * Existing tables are left as they are, so a column added here won't appear in a database that
 * already has the table. The inserts below rely on the order of the columns.
 */
const tables = [
  `CREATE TABLE IF NOT EXISTS accounts(uid TEXT PRIMARY KEY, email TEXT NOT NULL UNIQUE, name TEXT, password TEXT NOT NULL,
    isVerified INTEGER NOT NULL, createdAt INTEGER NOT NULL, signedInAt INTEGER NOT NULL, session INTEGER NOT NULL)`,
  `CREATE TABLE IF NOT EXISTS codes(code TEXT PRIMARY KEY, kind TEXT NOT NULL, uid TEXT NOT NULL,
    email TEXT NOT NULL, expiresAt INTEGER NOT NULL)`,
];

export const newUid = () => randomBytes(14).toString('hex');

/** Stores accounts and the codes of emailed links. */
export class AccountStore {
  constructor(private readonly database: Database) {
    for (const table of tables) database.run(table);
  }

  byUid(uid: string): Account | undefined {
    return this.database.all<Account>('SELECT * FROM accounts WHERE uid = ?', uid)[0];
  }

  byEmail(email: string): Account | undefined {
    return this.database.all<Account>('SELECT * FROM accounts WHERE email = ?', email)[0];
  }

  create(email: string, password: string, uid = newUid()): Account {
    const now = Date.now();
    // A new account has no name, is not verified and starts with session 0.
    this.database.run(
      'INSERT INTO accounts VALUES(?, ?, NULL, ?, 0, ?, ?, 0)',
      uid,
      email,
      password,
      now,
      now,
    );
    return this.existing(uid);
  }

  /** Updates only the given fields, so that concurrent changes to others are kept. */
  change(uid: string, changes: Partial<Omit<Account, 'uid' | 'createdAt'>>): Account {
    // A field that is present but undefined would replace the stored value, so callers must leave
    // out what they don't change.
    const account = { ...this.existing(uid), ...changes };
    this.database.run(
      `UPDATE accounts SET email = ?, name = ?, password = ?, isVerified = ?, signedInAt = ?, session = ?
        WHERE uid = ?`,
      account.email,
      account.name,
      account.password,
      account.isVerified,
      account.signedInAt,
      account.session,
      uid,
    );
    return account;
  }

  remove(uid: string): void {
    this.database.run('DELETE FROM accounts WHERE uid = ?', uid);
    // The tables have no foreign key, so without this a link could still be found after its
    // account has gone.
    this.database.run('DELETE FROM codes WHERE uid = ?', uid);
  }

  addCode(code: Omit<MailCode, 'code'>): string {
    // 24 random bytes give 32 characters that need no escaping in a URL.
    const text = randomBytes(24).toString('base64url');
    this.database.run('DELETE FROM codes WHERE expiresAt < ?', Date.now());
    this.database.run(
      'INSERT INTO codes VALUES(?, ?, ?, ?, ?)',
      text,
      code.kind,
      code.uid,
      code.email,
      code.expiresAt,
    );
    return text;
  }

  /**
   * A code still counts in the very millisecond it expires, which agrees with the strict
   * comparison in the cleanup of `addCode`.
   */
  findCode(code: string): MailCode | undefined {
    return this.database.all<MailCode>(
      'SELECT * FROM codes WHERE code = ? AND expiresAt >= ?',
      code,
      Date.now(),
    )[0];
  }

  removeCode(code: string): void {
    this.database.run('DELETE FROM codes WHERE code = ?', code);
  }

  /**
   * Throws a plain error, not an `AuthError`, so a missing row here is not reported to the client
   * as a refusal.
   */
  private existing(uid: string): Account {
    const account = this.byUid(uid);
    if (!account) throw new Error(`There is no account ${uid}.`);
    return account;
  }
}
