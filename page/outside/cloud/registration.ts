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
import { timeId } from '#model/guide/time-id';
import {
  createDefaultSettings,
  DEFAULT_PRIMARY_COLOR,
  readUserDocument,
  type UserChange,
  type UserDocument,
} from '#model/account/user';
import { reportSignIn } from './analytics';
import { getFirebaseAuth, openApp } from './client';
import { codeOf } from './refusal';
import { holdingReports, signedInUser, type SignedInUser } from './sign-in-reports';
import { getGlobalDefaultTemplate } from './templates';
import {
  forgetUnfinished,
  keepUnfinished,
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

/** Opens an account with a tenant of its own and signs it in. */
export function registerUser({
  password,
  ...profile
}: Person & { readonly phoneNumber?: string; readonly company?: string }): Promise<SignIn> {
  return holdingReports(async () => {
    const document = createDefaultSettings({ id: '', ...profile }, thisMoment());
    const user = await createAccount(getFirebaseAuth(), password, document);
    reportSignIn(user.uid, 'sign_up', { method: 'email_password' });
    return { user: signedInUser(user), settings: { ...document, ...identityOf(user) } };
  });
}

/** Opens an account in an administrator's tenant. The administrator stays signed in. */
export async function adminCreateUserAndAuth(
  adminId: string,
  { name, email, password }: Person,
  rights: Pick<
    UserChange,
    'canManageKB' | 'canPublishToKB' | 'canCreateKBCategories' | 'allowedKBCategories'
  > = {},
): Promise<UserDocument> {
  const [admin, template] = await Promise.all([
    getSettings(adminId),
    getGlobalDefaultTemplate(adminId),
  ]);
  const document: UserChange = {
    email,
    name,
    role: 'user',
    createdBy: adminId,
    isDisabled: false,
    isApproved: true,
    lang: admin?.lang ?? 'es',
    theme: admin?.theme ?? 'system',
    primaryColor: admin?.primaryColor ?? DEFAULT_PRIMARY_COLOR,
    logo: null,
    libraryViewMode: 'list',
    activeTemplateId: template?.id ?? null,
    hasSeenTutorial: false,
    canManageKB: rights.canManageKB ?? false,
    canPublishToKB: rights.canPublishToKB ?? true,
    canCreateKBCategories: rights.canCreateKBCategories ?? true,
    allowedKBCategories: rights.allowedKBCategories ?? [],
  };
  const user = await withSecondInstance((auth) => createAccount(auth, password, document));
  return readUserDocument(user.uid, { ...document, ...identityOf(user) }, thisMoment());
}

/** The address as the cloud keeps it, which is not always how it was typed. */
const identityOf = ({ uid, email }: User) => ({ id: uid, email: email ?? '' });

/** An app instance for somebody else's account: it keeps nothing and leaves the signed-in person alone. */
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
 * Makes an account and its document, or neither. What is known of the person stays on this machine until both
 * are there, so that the next start or sign-in can finish what was cut off.
 */
async function createAccount(auth: Auth, password: string, document: UserChange): Promise<User> {
  const email = document.email ?? '';
  const earlier = await unfinishedAccount(email);
  await keepUnfinished({ email, document });
  const { user } = await createUserWithEmailAndPassword(auth, email, password).catch(
    async (error) => {
      const isTaken = codeOf(error) === 'auth/email-already-in-use';
      const left = earlier && isTaken && (await accountLeftBehind(auth, email, password));
      if (left) return { user: left };
      if (earlier) await keepUnfinished(earlier);
      // Without an answer the account may have been made all the same.
      else if (codeOf(error) !== 'auth/network-request-failed') await forgetUnfinished(email);
      throw error;
    },
  );
  const complete = { ...document, ...identityOf(user) };
  try {
    await keepUnfinished({ email, document: complete });
    await createUserDocument(complete);
  } catch (error) {
    await removeAccount(auth, user, email);
    throw error;
  }
  await forgetUnfinished(email);
  return user;
}

/** What an earlier attempt made whose answer was lost: an account without a document. */
async function accountLeftBehind(
  auth: Auth,
  email: string,
  password: string,
): Promise<User | undefined> {
  try {
    const { user } = await signInWithEmailAndPassword(auth, email, password);
    if (!(await getSettings(user.uid))) return user;
  } catch {
    // It is somebody else's.
  }
  await signOut(auth);
  return undefined;
}

async function removeAccount(auth: Auth, user: User, email: string): Promise<void> {
  try {
    await deleteUser(user);
    await forgetUnfinished(email);
  } catch (error) {
    console.error('An account without a document is left, to be finished later.', error);
    await signOut(auth);
  }
}

/**
 * Finishes what the last run left. The sign-in is reported after the own registration; accounts that this
 * administrator was creating keep nobody waiting.
 */
export async function finishAccounts(): Promise<void> {
  try {
    const auth = getFirebaseAuth();
    const unfinished = await holdingReports(async () => {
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
      await forgetUnfinished(email);
    }
  } catch (error) {
    console.error('An unfinished registration could not be finished:', error);
  }
}

/** Stores the document that this person's registration did not get to, and answers with it. */
export async function finishRegistration(user: User): Promise<UserDocument | undefined> {
  const email = user.email ?? '';
  const unfinished = await unfinishedAccount(email);
  if (!unfinished || unfinished.document.createdBy) return undefined;
  await createUserDocument({ ...unfinished.document, ...identityOf(user) });
  await forgetUnfinished(email);
  return getSettings(user.uid);
}
