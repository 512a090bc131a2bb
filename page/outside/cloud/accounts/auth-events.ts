import { onAuthStateChanged, type User } from 'firebase/auth';
import { getFirebaseAuth } from '../client';

export interface SignedInUser {
  readonly uid: string;
  readonly email: string;
}

export const signedInUser = ({ uid, email }: User): SignedInUser => ({ uid, email: email ?? '' });

/** Sign-ins in progress, whose account may still be rejected or lack its document. */
let pendingSignIns = 0;
const reporters = new Set<() => void>();

/** Defers auth state notifications until `work` has settled. */
export async function deferAuthEvents<Result>(work: () => Promise<Result>): Promise<Result> {
  pendingSignIns += 1;
  try {
    return await work();
  } finally {
    pendingSignIns -= 1;
    for (const report of reporters) report();
  }
}

/** Calls back with the current user and on every change. Returns the unsubscribe function. */
export function subscribeToAuthEvents(callback: (user: SignedInUser | null) => void): () => void {
  const auth = getFirebaseAuth();
  let restored = false;
  let reported: string | null | undefined;
  const report = () => {
    const user = auth.currentUser;
    const uid = user?.uid ?? null;
    if (!restored || pendingSignIns > 0 || uid === reported) return;
    reported = uid;
    callback(user && signedInUser(user));
  };
  const unsubscribe = onAuthStateChanged(auth, () => {
    restored = true;
    report();
  });
  reporters.add(report);
  return () => {
    unsubscribe();
    reporters.delete(report);
  };
}
