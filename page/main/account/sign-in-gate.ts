/** Admits users whose account may use the program, and locks the window when they sign out or lose access. */
import { fetchLibraryData, forgetLibrary } from '#page/guides/library';
import { releaseGuide } from '#page/guides/open-guide';
import { closeDialogs } from '#page/hub/dialogs';
import { noGuide } from '#page/hub/guide-state';
import { changeHub, currentHub } from '#page/hub/store';
import { setView } from '#page/hub/views';
import { refusalOf } from '#page/outside/cloud/accounts/account-error';
import { currentSession, onSessionChange, type Session } from '#page/session/session';
import { resetUserState } from '#page/session/user-store';
import { closeAllModals } from '#page/ui/overlays/modals';

/** The admitted user's id: null for nobody, undefined while that is not known yet. */
let admitted: string | null | undefined;

export function guardSignIn(): void {
  applySession(currentSession());
  onSessionChange(applySession);
}

function applySession({ user, userDocument, isLoading }: Session): void {
  // Wait for the user document, but lock out a different, previously admitted user at once.
  if (isLoading && (!admitted || admitted === user?.uid)) return;
  const next = userDocument && !refusalOf(userDocument) ? userDocument.id : null;
  if (next === admitted) return;
  if (admitted) void lock();
  else if (!next) setView('auth');
  admitted = next;
  if (next) admit(next);
}

function admit(userId: string): void {
  changeHub({ isFullyAuthenticated: true });
  void fetchLibraryData(userId);
}

/** The open guide stays in memory until it is saved, and stays open if its owner has signed in again by then. */
async function lock(): Promise<void> {
  changeHub({
    isFullyAuthenticated: false,
    topErrors: [],
    topNotification: undefined,
    guideUndoState: undefined,
  });
  setView('auth');
  forgetLibrary();
  closeDialogs(() => true);
  closeAllModals();
  resetUserState();
  if ((await releaseGuide({ unsavedEdits: 'save' })) && currentHub().view !== 'viewer')
    changeHub(noGuide);
}
