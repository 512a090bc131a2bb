import { onAuthStateChanged, type User } from 'firebase/auth';
import { getFirebaseAuth } from './client';

export interface SignedInUser {
  readonly uid: string;
  readonly email: string;
}

export const signedInUser = ({ uid, email }: User): SignedInUser => ({ uid, email: email ?? '' });

/** Sign-ins under way, whose account may still be refused or lack its document. */
let underWay = 0;
const reporters = new Set<() => void>();

/** Nobody hears of a sign-in or sign-out before the work has ended. */
export async function holdingReports<Result>(work: () => Promise<Result>): Promise<Result> {
  underWay += 1;
  try {
    return await work();
  } finally {
    underWay -= 1;
    for (const report of reporters) report();
  }
}

/** Reports who is signed in, now and at every change. The answer ends the subscription. */
export function subscribeToReports(callback: (user: SignedInUser | null) => void): () => void {
  const auth = getFirebaseAuth();
  let restored = false;
  let reported: string | null | undefined;
  const report = () => {
    const user = auth.currentUser;
    const uid = user?.uid ?? null;
    if (!restored || underWay > 0 || uid === reported) return;
    reported = uid;
    callback(user && signedInUser(user));
  };
  const stop = onAuthStateChanged(auth, () => {
    restored = true;
    report();
  });
  reporters.add(report);
  return () => {
    stop();
    reporters.delete(report);
  };
}
