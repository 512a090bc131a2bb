import { startIntermediateRecording } from '#page/create/start-recording';
import { openStepForm } from '../ai/steps-from-prompt';
import { ScreenshotMenuItem } from '../picture/ScreenshotMenu';
import { handleAddStep } from '../steps/actions';
import type { Insertion, Row } from './command';

/** The ways to add steps: in the slots between cards, and in the toolbar for the end of the guide. */
export const insertMenu: readonly Row<Insertion>[] = [
  { label: 'stepGuide.actions.addStep', icon: 'add_circle', shortcut: 'B', run: handleAddStep },
  {
    label: 'stepGuide.actions.addRecording',
    icon: 'fiber_manual_record',
    shortcut: 'R',
    run: startIntermediateRecording,
  },
  { Component: ScreenshotMenuItem },
  {
    label: 'stepGuide.actions.generateWithAI',
    icon: 'smart_toy',
    shortcut: 'G',
    run: openStepForm,
  },
];
