/*
 * Offers to select all steps or none, or to invert the selection.
 */
import { invertSelection, setSelectedSteps } from '../steps/selection';
import type { GuideTarget, Row } from './command';

/** The context menu of the free space around the cards. */
export const selectionMenu: readonly Row<GuideTarget>[] = [
  {
    label: 'stepGuide.selection.selectAll',
    icon: 'check_box',
    // Replaces the selection with the ids of all steps, including those hidden from export.
    run: ({ guide }) => setSelectedSteps(guide.steps.map((step) => step.id)),
  },
  {
    label: 'stepGuide.selection.deselectAll',
    icon: 'check_box_outline_blank',
    run: () => setSelectedSteps([]),
  },
  { label: 'stepGuide.selection.invertSelection', icon: 'swap_horiz', run: invertSelection },
];
