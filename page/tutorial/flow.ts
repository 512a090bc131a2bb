/** Starts the tutorial, follows the settings screen, and records its completion. */
import { handleBackToLibrary } from '#page/guides/library';
import { closeDialog } from '#page/hub/dialogs';
import { currentHub, onHubChange } from '#page/hub/store';
import { advanceTutorial, endTutorial, isTutorialActive, useTutorial } from '#page/hub/tutorial';
import { preference } from '#page/outside/preference';
import { currentSession, onSessionChange } from '#page/session/session';
import { updateUserSettings } from '#page/session/settings';

const RESTART_DELAY_MS = 100;

/** Both last as long as the window, across sign-outs. */
let hasCompletedTutorial = false;
let hasAutoStartedTutorial = false;

/** Returns the function that stops watching. */
export function watchTutorial(): () => void {
  hasCompletedTutorial = false;
  hasAutoStartedTutorial = false;
  const subscriptions = [
    onHubChange(startForNewUser),
    onSessionChange(startForNewUser),
    onHubChange(followSettings),
    useTutorial.subscribe(followSettings),
    useTutorial.subscribe((state, before) => {
      if (state.showTutorialConfetti && !before.showTutorialConfetti) recordCompletion();
    }),
  ];
  return () => subscriptions.forEach((unsubscribe) => unsubscribe());
}

/**
 * Starts in the library; nothing starts if the user stays with the open guide. Without `forceRestart`, a user who
 * has been through the tutorial gets only its last card.
 */
export async function handleStartTutorial({ forceRestart = false } = {}): Promise<void> {
  closeDialog('settings');
  if (!forceRestart && hasBeenThrough()) {
    useTutorial.setState({ step: 'COMPLETED', showTutorialConfetti: false });
    return;
  }
  if (currentHub().view !== 'library') await handleBackToLibrary();
  if (currentHub().view === 'library') advanceTutorial('INTRO');
}

export function restartTutorial(): void {
  endTutorial({ isExit: true });
  setTimeout(() => void handleStartTutorial({ forceRestart: true }), RESTART_DELAY_MS);
}

function startForNewUser(): void {
  if (hasAutoStartedTutorial || isTutorialActive()) return;
  const { isFullyAuthenticated, isDataLoadedForCurrentUser, view, guides } = currentHub();
  const { queuedFileForImport, isImportingOpenedFile } = currentHub();
  const isInLibrary = isFullyAuthenticated && isDataLoadedForCurrentUser && view === 'library';
  // The file that the program was opened with comes first. Its guide may be what the library lacked.
  const isImporting = queuedFileForImport !== undefined || isImportingOpenedFile;
  const isNew = guides.length === 0 && currentSession().userDocument?.hasSeenTutorial === false;
  if (!isInLibrary || isImporting || !isNew) return;
  console.info('User with empty library detected, auto-starting tutorial.');
  hasAutoStartedTutorial = true;
  void handleStartTutorial();
  void markAsSeen('Failed to mark tutorial as seen');
}

function followSettings(): void {
  const { step } = useTutorial.getState();
  const isOpen = currentHub().dialogs.some(({ name }) => name === 'settings');
  if (step === 'START_SETTINGS' && isOpen) advanceTutorial('CREATE_TEMPLATE');
  else if (step === 'EXIT_SETTINGS' && !isOpen) advanceTutorial('CREATE_NEW_GUIDE');
}

function hasBeenThrough(): boolean {
  const { user, userDocument } = currentSession();
  if (hasCompletedTutorial || userDocument?.hasSeenTutorial) return true;
  return user ? completedOnThisMachine(user.uid).get() : false;
}

function recordCompletion(): void {
  hasCompletedTutorial = true;
  const { user } = currentSession();
  if (user) completedOnThisMachine(user.uid).set(true);
  void markAsSeen('[Tutorial] Failed to save hasSeenTutorial');
}

async function markAsSeen(failureMessage: string): Promise<void> {
  const isSaved = await updateUserSettings({ hasSeenTutorial: true });
  if (!isSaved) console.error(failureMessage);
}

function completedOnThisMachine(userId: string) {
  return preference(`tutorial_completed_${userId}`, false);
}
