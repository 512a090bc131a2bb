/*
 * Builds two menus with the same ways to add steps, one for the slots between cards and one for
 * the end of the guide. They share their rows except the first, whose element id and next tutorial
 * step differ. The commands get an `Insertion` that tells where the new steps go.
 */
import { startIntermediateRecording } from '#page/create/start-recording';
import { advanceTutorial, type TutorialStep } from '#page/hub/tutorial';
import { type TutorialTarget, tutorialTargets } from '#page/ui/tutorial-targets';
import { openStepForm } from '../ai/steps-from-prompt';
import { ScreenshotMenuItem } from '../picture/ScreenshotMenu';
import { handleAddStep } from '../steps/actions';
import type { Insertion, Row } from './command';
import { keyFor } from './shortcuts';

const otherWays: readonly Row<Insertion>[] = [
  {
    label: 'stepGuide.actions.addRecording',
    icon: 'fiber_manual_record',
    shortcut: keyFor(startIntermediateRecording),
    run: startIntermediateRecording,
  },
  { Component: ScreenshotMenuItem },
  {
    label: 'stepGuide.actions.generateWithAI',
    icon: 'smart_toy',
    shortcut: keyFor(openStepForm),
    run: openStepForm,
  },
];

/** The ways to add steps in a slot between cards. */
export const slotInsertMenu = [
  blankStep(tutorialTargets.slotBlankStep, 'EXPORT_MENU'),
  ...otherWays,
];

/** The same in the toolbar, for the end of the guide. */
export const toolbarInsertMenu = [
  blankStep(tutorialTargets.toolbarBlankStep, 'EDIT_STEP_DESCRIPTION'),
  ...otherWays,
];

/**
 * `keyFor` compares functions by identity, so it has to be given `handleAddStep`, which finds 'B'.
 * The `run` below is a new function and would find no key.
 */
function blankStep(id: TutorialTarget, nextTutorialStep: TutorialStep): Row<Insertion> {
  return {
    id,
    label: 'stepGuide.actions.addStep',
    icon: 'add_circle',
    shortcut: keyFor(handleAddStep),
    run(at) {
      handleAddStep(at);
      advanceTutorial(nextTutorialStep);
    },
  };
}
