/** Where the tutorial for new users stands. It is kept here so that every area can report the user's progress. */
import { createUserStore } from '#page/session/user-store';
import { closeDialog } from './dialogs';

export type TutorialStep =
  | 'INTRO'
  | 'START_SETTINGS'
  | 'CREATE_TEMPLATE'
  | 'CUSTOMIZE_TEMPLATE'
  | 'EXIT_SETTINGS'
  | 'CREATE_NEW_GUIDE'
  | 'RECORD_SCREEN'
  | 'SELECT_MONITOR'
  | 'RECORDING'
  | 'FINISH_RECORDING'
  | 'GENERATING'
  | 'EXPORT_MENU'
  | 'EXPORT_PDF'
  | 'COMPLETED'
  // Detours in the editor, which only the keyboard can take.
  | 'EDIT_STEP_DESCRIPTION'
  | 'SAVE_EDIT'
  | 'BLANK_STEP';

interface TutorialState {
  readonly step: TutorialStep | 'IDLE';
  /** The user has just completed it, as opposed to being shown the last card again. */
  readonly showTutorialConfetti: boolean;
  readonly tutorialMuted: boolean;
}

const idle: TutorialState = { step: 'IDLE', showTutorialConfetti: false, tutorialMuted: false };

export const useTutorial = createUserStore(idle);

export function isTutorialActive(): boolean {
  return useTutorial.getState().step !== 'IDLE';
}

/**
 * Moves a running tutorial to this step, forward or back. Only "INTRO" starts one, so screens can report what the
 * user did without knowing whether it runs.
 */
export function advanceTutorial(step: TutorialStep): void {
  if (!isTutorialActive() && step !== 'INTRO') return;
  useTutorial.setState({ step, showTutorialConfetti: step === 'COMPLETED' });
}

/** Nothing that the user did is undone. With `isExit`, the dialogs that the tutorial leads into close too. */
export function endTutorial({ isExit = false } = {}): void {
  useTutorial.setState(idle);
  if (!isExit) return;
  closeDialog('creator');
  closeDialog('settings');
}
