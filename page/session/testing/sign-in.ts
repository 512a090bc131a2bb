import { createDefaultSettings, type UserDocument } from '#model/account/user';
import { beginSession, updateSession } from '../session';

/** Returns a user document whose uid equals its name. */
export function testAccount(name: string, changes: Partial<UserDocument> = {}): UserDocument {
  const account = { id: name, email: `${name}@example.org`, name };
  return { ...createDefaultSettings(account, { now: new Date(0), locale: 'en' }), ...changes };
}

/** Fakes a signed-in session without the cloud. */
export function pretendSignIn(name: string): void {
  const userDocument = testAccount(name);
  beginSession({ uid: name, email: userDocument.email });
  updateSession({ userDocument });
}
