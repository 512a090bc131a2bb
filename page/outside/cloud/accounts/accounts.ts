import {
  EmailAuthProvider,
  reauthenticateWithCredential,
  sendPasswordResetEmail,
  signInWithEmailAndPassword,
  signOut,
  updatePassword,
  verifyBeforeUpdateEmail,
  type User,
} from 'firebase/auth';
import { getFirebaseAuth } from '../client';
import { reportSignIn } from '../logs/analytics';
import { admit } from './admission';
import {
  deferAuthEvents,
  signedInUser,
  subscribeToAuthEvents,
  type SignedInUser,
} from './auth-events';
import { finishAccounts, finishRegistration, type SignIn } from './registration';
import { getSettings } from './user-documents';

let finished: Promise<void> | undefined;

/**
 * Calls back with the current user (`null` if signed out) and on every change. A sign-in is
 * reported only once the account is validated and has a document. Returns the unsubscribe function.
 */
export function onAuthChange(callback: (user: SignedInUser | null) => void): () => void {
  finished ??= finishAccounts();
  return subscribeToAuthEvents(callback);
}

export function loginUser(email: string, password: string): Promise<SignIn> {
  return deferAuthEvents(async () => {
    const auth = getFirebaseAuth();
    try {
      const { user } = await signInWithEmailAndPassword(auth, email, password);
      const found = (await getSettings(user.uid)) ?? (await finishRegistration(user));
      if (!found) throw new Error('User settings not found.');
      const settings = await admit(found);
      reportSignIn(user.uid, 'login', { method: 'email_password', debug_mode: true });
      return { user: signedInUser(user), settings };
    } catch (error) {
      // Also signs out a previous account: a disabled one stays signed in on the sign-in screen.
      console.error('The sign-in failed. Signing out.');
      await signOut(auth);
      throw error;
    }
  });
}

export function logoutUser(): Promise<void> {
  return signOut(getFirebaseAuth());
}

/** Returns a fresh ID token, or undefined if signed out or the refresh fails. */
export async function getCurrentUserToken(): Promise<string | undefined> {
  try {
    return await getFirebaseAuth().currentUser?.getIdToken(true);
  } catch (error) {
    console.error('Error getting user auth token:', error);
    if (error instanceof Error && error.message.includes('auth/requests-to-this-api'))
      throw new Error(tokensBlocked, { cause: error });
    return undefined;
  }
}

const tokensBlocked =
  'Error de permisos de clave de API: Las peticiones para refrescar el token de autenticación están ' +
  'bloqueadas. Por favor, revisa la configuración de restricciones de tu clave de API en la Google Cloud ' +
  "Console y asegúrate de que 'Token Service API' (securetoken.googleapis.com) está permitida.";

/** Sends a password reset email, to the current user or one in their tenant. */
export function sendPasswordReset(email: string): Promise<void> {
  return sendPasswordResetEmail(getFirebaseAuth(), email);
}

/**
 * Sends a verification link to the new address. Following it updates the account, but not the user
 * document.
 */
export async function updateUserEmail(currentPassword: string, newEmail: string): Promise<void> {
  await verifyBeforeUpdateEmail(await authenticatedUser(currentPassword), newEmail);
}

export async function updateUserPassword(
  currentPassword: string,
  newPassword: string,
): Promise<void> {
  await updatePassword(await authenticatedUser(currentPassword), newPassword);
}

async function authenticatedUser(password: string): Promise<User> {
  const user = getFirebaseAuth().currentUser;
  if (!user?.email) throw new Error('No user is currently signed in.');
  try {
    await reauthenticateWithCredential(user, EmailAuthProvider.credential(user.email, password));
  } catch (error) {
    // The address may be an old one: a change by mail ends the session. This then signs out.
    await user.reload();
    throw error;
  }
  return user;
}
