import type { AccountStore } from '../accounts/store';
import type { Database } from '../database';
import { splitPath } from '../documents/names';
import type { DocumentStore } from '../documents/store';

/**
 * Remembers which account last had each address in a tenant. Users can rename or delete their own sign-in
 * account, even after their administrator has disabled or deleted them, so the accounts alone cannot tell.
 */
export class MemberAddresses {
  constructor(
    private readonly database: Database,
    accounts: AccountStore,
    documents: DocumentStore,
  ) {
    database.run(
      `CREATE TABLE IF NOT EXISTS ssoAccounts(adminId TEXT NOT NULL, email TEXT NOT NULL, uid TEXT NOT NULL,
        PRIMARY KEY(adminId, email))`,
    );
    documents.subscribe((changes) => {
      for (const { path, before, after } of changes) {
        const { collection, id } = splitPath(path);
        const createdBy = collection === 'users' && (after ?? before)?.fields.createdBy;
        if (!createdBy || !('stringValue' in createdBy)) continue;
        const account = accounts.byUid(id);
        if (account) this.remember(createdBy.stringValue, account.email, id);
      }
    });
  }

  lastHolder(adminId: string, email: string): string | undefined {
    return this.database.all<{ uid: string }>(
      'SELECT uid FROM ssoAccounts WHERE adminId = ? AND email = ?',
      adminId,
      email,
    )[0]?.uid;
  }

  remember(adminId: string, email: string, uid: string): void {
    if (this.lastHolder(adminId, email) === uid) return;
    this.database.run('INSERT OR REPLACE INTO ssoAccounts VALUES(?, ?, ?)', adminId, email, uid);
  }
}
