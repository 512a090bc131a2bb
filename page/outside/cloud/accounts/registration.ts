import { deleteApp } from 'firebase/app';
import {
  createUserWithEmailAndPassword,
  deleteUser,
  inMemoryPersistence,
  signInWithEmailAndPassword,
  signOut,
  type Auth,
  type User,
} from 'firebase/auth';
import { createMemberDocument, type MemberRights } from '#model/account/member';
import {
  createDefaultSettings,
  readUserDocument,
  type UserChange,
  type UserDocument,
} from '#model/account/user';
import { timeId } from '#model/guide/time-id';
import { getFirebaseAuth, openApp } from '../client';
import { reportSignIn } from '../logs/analytics';
import { getGlobalDefaultTemplate } from '../templates';
import { codeOf } from './account-error';
import { deferAuthEvents, signedInUser, type SignedInUser } from './auth-events';
import {
  deleteUnfinished,
  saveUnfinished,
  unfinishedAccount,
  unfinishedAccounts,
} from './unfinished-accounts';
import { createUserDocument, getSettings, thisMoment } from './user-documents';

export interface SignIn {
  readonly user: SignedInUser;
  readonly settings: UserDocument;
}

interface Person {
  readonly name: string;
  readonly email: string;
  readonly password: string;
}

/** Creates an account with its own tenant and signs it in. */
export function registerUser({
  password,
  ...profile
}: Person & { readonly phoneNumber?: string; readonly company?: string }): Promise<SignIn> {
  return deferAuthEvents(async () => {
    const document = createDefaultSettings({ id: '', ...profile }, thisMoment());
    const user = await createAccount(getFirebaseAuth(), password, document);
    reportSignIn(user.uid, 'sign_up', { method: 'email_password' });
    return { user: signedInUser(user), settings: { ...document, ...identityOf(user) } };
  });
}

/** Creates an account in an administrator's tenant. The administrator stays signed in. */
export async function adminCreateUserAndAuth(
  adminId: string,
  { name, email, password }: Person,
  rights: MemberRights = {},
): Promise<UserDocument> {
  const [admin, template] = await Promise.all([
    getSettings(adminId),
    getGlobalDefaultTemplate(adminId),
  ]);
  const tenant = { adminId, admin, defaultTemplateId: template?.id };
  const document = createMemberDocument({ name, email }, tenant, rights);
  const user = await withSecondInstance((auth) => createAccount(auth, password, document));
  return readUserDocument(user.uid, { ...document, ...identityOf(user) }, thisMoment());
}

/** Uses the email as normalized by the server, which may differ from what was typed. */
const identityOf = ({ uid, email }: User) => ({ id: uid, email: email ?? '' });

/** Runs `work` on a temporary Auth instance, leaving the current user signed in. */
async function withSecondInstance<Result>(work: (auth: Auth) => Promise<Result>): Promise<Result> {
  const { app, auth } = openApp({
    name: timeId('auth-worker-'),
    persistence: inMemoryPersistence,
  });
  try {
    return await work(auth);
  } finally {
    await signOut(auth);
    await deleteApp(app);
  }
}

/**
 * Creates an account and its document, or neither. The profile is stored locally until both exist,
 * so that the next start or sign-in can complete an interrupted registration.
 */
async function createAccount(auth: Auth, password: string, document: UserChange): Promise<User> {
  const email = document.email ?? '';
  const earlier = await unfinishedAccount(email);
  await saveUnfinished({ email, document });
  const { user } = await createUserWithEmailAndPassword(auth, email, password).catch(
    async (error) => {
      const isTaken = codeOf(error) === 'auth/email-already-in-use';
      const orphan = earlier && isTaken && (await signInToOrphanedAccount(auth, email, password));
      if (orphan) return { user: orphan };
      if (earlier) await saveUnfinished(earlier);
      // After a network error the account may have been created anyway.
      else if (codeOf(error) !== 'auth/network-request-failed') await deleteUnfinished(email);
      throw error;
    },
  );
  const complete = { ...document, ...identityOf(user) };
  try {
    await saveUnfinished({ email, document: complete });
    await createUserDocument(complete);
  } catch (error) {
    await removeAccount(auth, user, email);
    throw error;
  }
  await deleteUnfinished(email);
  return user;
}

/** Returns the account that an earlier attempt left without a document, if there is one. */
async function signInToOrphanedAccount(
  auth: Auth,
  email: string,
  password: string,
): Promise<User | undefined> {
  try {
    const { user } = await signInWithEmailAndPassword(auth, email, password);
    if (!(await getSettings(user.uid))) return user;
  } catch {
    // The account belongs to someone else.
  }
  await signOut(auth);
  return undefined;
}

async function removeAccount(auth: Auth, user: User, email: string): Promise<void> {
  try {
    await deleteUser(user);
    await deleteUnfinished(email);
  } catch (error) {
    console.error('An account without a document is left, to be finished later.', error);
    await signOut(auth);
  }
}

/**
 * Completes registrations interrupted in the last run. Auth events wait for the user's own
 * registration; accounts that they were creating as an administrator finish in the background.
 */
export async function finishAccounts(): Promise<void> {
  try {
    const auth = getFirebaseAuth();
    const unfinished = await deferAuthEvents(async () => {
      const found = await unfinishedAccounts();
      if (found.length === 0) return found;
      await auth.authStateReady();
      if (auth.currentUser) await finishRegistration(auth.currentUser);
      return found;
    });
    for (const { email, document } of unfinished) {
      if (!document.id || !document.createdBy) continue;
      if (document.createdBy !== auth.currentUser?.uid) continue;
      await createUserDocument({ ...document, id: document.id });
      await deleteUnfinished(email);
    }
  } catch (error) {
    console.error('An unfinished registration could not be finished:', error);
  }
}

/** Creates and returns the document of this user's interrupted registration, if any. */
export async function finishRegistration(user: User): Promise<UserDocument | undefined> {
  const email = user.email ?? '';
  const unfinished = await unfinishedAccount(email);
  if (!unfinished || unfinished.document.createdBy) return undefined;
  await createUserDocument({ ...unfinished.document, ...identityOf(user) });
  await deleteUnfinished(email);
  return getSettings(user.uid);
}
