/** Lets people in whose account may use the program, and out when they go or may no longer. */
import { fetchLibraryData, forgetLibrary } from '../guides/library';
import { releaseGuide } from '../guides/open-guide';
import { noGuide } from '../guides/state';
import { changeHub } from '../hub/store';
import { setView } from '../hub/views';
import { type Session, currentSession, onSessionChange } from '../session/session';

/** Who is in; null is nobody, and undefined that nothing is known yet. */
let admitted: string | null | undefined;

export function guardSignIn(): void {
  judge(currentSession());
  onSessionChange(judge);
}

function judge({ user, userDocument }: Session): void {
  if (user === undefined) return;
  const isSame = user?.uid === admitted;
  // The document of somebody who has just signed in is still to come: nothing is decided before.
  if (user && !userDocument && (isSame || !admitted)) return;
  const mayEnter = userDocument?.isApproved === true && !userDocument.isDisabled;
  const next = user && mayEnter ? user.uid : null;
  if (next === admitted) return;
  const wasIn = admitted;
  admitted = next;
  if (wasIn !== null) void shut();
  if (next) open(next);
}

function open(userId: string): void {
  changeHub({ isFullyAuthenticated: true });
  void fetchLibraryData(userId);
}

/** The open guide stays until its last changes are on disk. */
async function shut(): Promise<void> {
  changeHub({ isFullyAuthenticated: false });
  setView('auth');
  forgetLibrary();
  if (await releaseGuide('fold')) changeHub(noGuide);
}
