/*
 * Lists the actions on a single step. The rows for numbering, sub-step and visibility read their
 * switch for the label and flip it on a click, so the label names what the click will do. Deleting
 * the step keeps the menu open until its handler closes it.
 */
import { isStepOn } from '#model/guide/switches';
import { openDialog } from '#page/hub/dialogs';
import { isEmbedding } from '../card/step-types';
import { StepTypeMenu } from '../card/StepTypeMenu';
import { handleDeleteImage, showImageOptions } from '../picture/actions';
import { handleDeleteStep, handleDuplicateStep, toggleStep } from '../steps/actions';
import type { Row, StepTarget } from './command';

/** The menu of a step's card. */
export const stepMenu: readonly Row<StepTarget>[] = [
  { Component: StepTypeMenu },
  {
    label: 'stepGuide.actions.addImage',
    icon: 'add_photo_alternate',
    // The opposite of the next row's test on `picture`, so at most one of the two is shown, and
    // neither for an embedded guide.
    isShown: ({ step, picture }) => !isEmbedding(step) && !picture,
    // Adds no image yet, but opens the options for one on the card.
    run: ({ step }) => showImageOptions(step.id),
  },
  {
    label: 'stepGuide.actions.deleteImage',
    icon: 'delete',
    danger: true,
    isShown: ({ step, picture }) => !isEmbedding(step) && picture !== undefined,
    run: handleDeleteImage,
  },
  {
    label: ({ step }) =>
      isStepOn(step, 'isNumbered')
        ? 'stepGuide.actions.removeNumbering'
        : 'stepGuide.actions.addNumbering',
    icon: 'format_list_numbered',
    run: ({ step }) => toggleStep(step.id, 'isNumbered'),
  },
  {
    label: ({ step }) =>
      isStepOn(step, 'isSubStep')
        ? 'stepGuide.actions.convertToMain'
        : 'stepGuide.actions.convertToSub',
    icon: 'arrow_forward',
    // The first step has no main step before it to belong to. Its tooltip gives that reason, while
    // an embedded guide further down is disabled without one.
    isDisabled: ({ step, isFirst }) => isFirst || isEmbedding(step),
    tooltip: ({ isFirst }) => (isFirst ? 'stepGuide.tooltips.firstStepNoSubstep' : undefined),
    run: ({ step }) => toggleStep(step.id, 'isSubStep'),
  },
  {
    label: ({ step }) =>
      isStepOn(step, 'hiddenFromExport')
        ? 'stepGuide.actions.showInExport'
        : 'stepGuide.actions.hideFromExport',
    icon: 'visibility_off',
    run: ({ step }) => toggleStep(step.id, 'hiddenFromExport'),
  },
  {
    label: 'stepGuide.actions.duplicate',
    icon: 'content_copy',
    run: ({ step }) => handleDuplicateStep(step.id),
  },
  {
    label: 'stepGuide.actions.moveStep',
    icon: 'open_with',
    run: ({ step }) => openDialog('moveStep', { stepId: step.id }),
  },
  'separator',
  { label: 'common.delete', icon: 'delete', danger: true, keepOpen: true, run: handleDeleteStep },
];
