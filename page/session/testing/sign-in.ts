import { createDefaultSettings, type UserDocument } from '#model/account/user';
import { beginSession, learn } from '../session';

/** The document of a person whose name is also the uid. */
export function testAccount(name: string, changes: Partial<UserDocument> = {}): UserDocument {
  const account = { id: name, email: `${name}@example.org`, name };
  return { ...createDefaultSettings(account, { now: new Date(0), locale: 'en' }), ...changes };
}

/** Lets the page believe that somebody is signed in, without a cloud. */
export function pretendSignIn(name: string): void {
  const userDocument = testAccount(name);
  beginSession({ uid: name, email: userDocument.email });
  learn({ userDocument });
}
