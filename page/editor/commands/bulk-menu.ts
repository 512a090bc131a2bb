/*
 * Lists the actions that work on several steps at once: flipping one of three switches, toggling
 * the focus, or deleting.
 */
import { currentHub } from '#page/hub/store';
import { handleBulkToggleFocus } from '../image-editing/focus';
import { handleBulkDelete, setSelectedSteps, toggleSelectedSteps } from '../steps/selection';
import type { GuideTarget, Row } from './command';

/** The toolbar's actions on the selected steps, whose ids are the hub's `selectedStepIds`. */
export const bulkMenu: readonly Row<GuideTarget>[] = [
  {
    label: 'stepGuide.bulkActions.toggleNumbering',
    icon: 'format_list_numbered',
    // The order matters: the toggle is given only the switch, so the selection must still be there
    // when it runs.
    run() {
      toggleSelectedSteps('isNumbered');
      setSelectedSteps([]);
    },
  },
  {
    label: 'stepGuide.bulkActions.toggleVisibility',
    icon: 'visibility_off',
    run: () => toggleSelectedSteps('hiddenFromExport'),
  },
  {
    label: 'stepGuide.bulkActions.toggleSubStep',
    icon: 'arrow_forward',
    run: () => toggleSelectedSteps('isSubStep'),
  },
  {
    label: 'stepGuide.bulkActions.toggleFocus',
    icon: 'center_focus_strong',
    // The selection is read at the click. Read while the table is built, it would stay as it was
    // when the module loaded.
    run: () => handleBulkToggleFocus(currentHub().selectedStepIds),
  },
  'separator',
  {
    label: 'stepGuide.bulkActions.deleteSelected',
    icon: 'delete',
    danger: true,
    run: handleBulkDelete,
  },
];
