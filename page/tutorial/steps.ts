/** What each step of the tutorial says and points at. */
import type { TextKey } from '#locales/translate';
import type { TutorialStep } from '#page/hub/tutorial';
import { type TutorialTarget, tutorialTargets as targets } from '#page/ui/tutorial-targets';

export interface StepContent {
  readonly message: TextKey;
  /** Without one, or while it is not in the page, the card is centred. */
  readonly target?: TutorialTarget;
  /** Where the card's own button leads. Other steps wait for the user to act. */
  readonly next?: TutorialStep;
}

export const steps: Readonly<Record<TutorialStep, StepContent>> = {
  INTRO: { message: 'tutorial.intro.message', next: 'START_SETTINGS' },
  START_SETTINGS: { message: 'tutorial.steps.settings', target: targets.settingsButton },
  CREATE_TEMPLATE: { message: 'tutorial.steps.createTemplate', target: targets.createTemplate },
  CUSTOMIZE_TEMPLATE: {
    message: 'tutorial.steps.customize',
    target: targets.colorAndLogo,
    next: 'EXIT_SETTINGS',
  },
  EXIT_SETTINGS: { message: 'tutorial.steps.settingsClose', target: targets.closeSettings },
  CREATE_NEW_GUIDE: { message: 'tutorial.steps.newGuide', target: targets.newGuide },
  RECORD_SCREEN: { message: 'tutorial.steps.recordScreen', target: targets.recordScreen },
  SELECT_MONITOR: { message: 'tutorial.steps.selectMonitor', target: targets.screenList },
  RECORDING: { message: 'tutorial.steps.recording', next: 'FINISH_RECORDING' },
  // Its button is in the recording window.
  FINISH_RECORDING: { message: 'tutorial.steps.finishRecording', target: targets.finishRecording },
  GENERATING: { message: 'tutorial.steps.generating', target: targets.generationCard },
  EXPORT_MENU: { message: 'tutorial.steps.exportMenu', target: targets.exportMenu },
  EXPORT_PDF: { message: 'tutorial.steps.exportPdf', target: targets.exportPdf },
  COMPLETED: { message: 'tutorial.steps.completed' },
  EDIT_STEP_DESCRIPTION: {
    message: 'tutorial.steps.editStepDescription',
    target: targets.firstStepTexts,
  },
  SAVE_EDIT: { message: 'tutorial.steps.saveEdit', target: targets.firstStepEditBox },
  BLANK_STEP: { message: 'tutorial.steps.blankStep', target: targets.slotBlankStep },
};
