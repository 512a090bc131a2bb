/** Lets people in whose account may use the program, and out when they go or may no longer. */
import { fetchLibraryData, forgetLibrary } from '#page/guides/library';
import { releaseGuide } from '#page/guides/open-guide';
import { noGuide } from '#page/guides/state';
import { changeHub, currentHub } from '#page/hub/store';
import { setView } from '#page/hub/views';
import { currentSession, onSessionChange, type Session } from '#page/session/session';

/** Who is in; null is nobody, and undefined that nothing is known yet. */
let admitted: string | null | undefined;

export function guardSignIn(): void {
  judge(currentSession());
  onSessionChange(judge);
}

function judge({ user, userDocument, isLoading }: Session): void {
  // What the account may do is still to come. Only somebody else who was in has to go at once.
  if (isLoading && (!admitted || admitted === user?.uid)) return;
  const isGood = userDocument?.isApproved && !userDocument.isDisabled;
  const next = isGood ? userDocument.id : null;
  if (next === admitted) return;
  if (admitted || !next) void shut();
  admitted = next;
  if (next) open(next);
}

function open(userId: string): void {
  changeHub({ isFullyAuthenticated: true });
  void fetchLibraryData(userId);
}

/** The open guide stays until its last changes are on disk, and longer when its owner is back by then. */
async function shut(): Promise<void> {
  changeHub({ isFullyAuthenticated: false });
  setView('auth');
  forgetLibrary();
  if ((await releaseGuide('fold')) && currentHub().view !== 'viewer') changeHub(noGuide);
}
