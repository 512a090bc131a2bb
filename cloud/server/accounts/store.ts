import { randomBytes } from 'node:crypto';
import type { Database } from '../database';

export interface Account {
  readonly uid: string;
  readonly email: string;
  readonly name: string | null;
  /** As `sealPassword` makes it. */
  readonly password: string;
  /** 1 when a link mailed to the address was followed. */
  readonly isVerified: 0 | 1;
  readonly createdAt: number;
  readonly signedInAt: number;
  /** Counts up with each new password or address, which ends every other sign-in: older tokens stop working. */
  readonly session: number;
}

export type MailKind = 'PASSWORD_RESET' | 'VERIFY_AND_CHANGE_EMAIL';

/** What a mailed link stands for. */
export interface MailCode {
  readonly code: string;
  readonly kind: MailKind;
  readonly uid: string;
  /** Where the mail went: for a change of address, the new one. */
  readonly email: string;
  readonly expiresAt: number;
}

const tables = [
  `CREATE TABLE IF NOT EXISTS accounts(uid TEXT PRIMARY KEY, email TEXT NOT NULL UNIQUE, name TEXT, password TEXT NOT NULL,
    isVerified INTEGER NOT NULL, createdAt INTEGER NOT NULL, signedInAt INTEGER NOT NULL, session INTEGER NOT NULL)`,
  `CREATE TABLE IF NOT EXISTS codes(code TEXT PRIMARY KEY, kind TEXT NOT NULL, uid TEXT NOT NULL,
    email TEXT NOT NULL, expiresAt INTEGER NOT NULL)`,
];

/** The accounts and the codes of the links that were mailed to them. */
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

  create(email: string, password: string): Account {
    const now = Date.now();
    const uid = randomBytes(14).toString('hex');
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

  /** Changes these members of an account only, whatever else happened to it since it was read. */
  change(uid: string, changes: Partial<Omit<Account, 'uid' | 'createdAt'>>): Account {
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
    this.database.run('DELETE FROM codes WHERE uid = ?', uid);
  }

  addCode(code: Omit<MailCode, 'code'>): string {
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

  private existing(uid: string): Account {
    const account = this.byUid(uid);
    if (!account) throw new Error(`There is no account ${uid}.`);
    return account;
  }
}
