/** Tools and their options. A change goes to the selection and to the defaults, and is no undo step. */
import type { Annotation, BlurType } from '#model/annotation/annotation';
import { shownBlurType, withBlurMode } from '#model/annotation/create';
import type { ToolOptions } from '#model/annotation/tool-options';
import { getOptionsCategory, type OptionsCategory, type Tool } from '../tools';
import { objectsWith, saveState, singleSelection, type EditorState } from './state';
import { withWrappedHeight } from './typing';

/**
 * Emptying the selection means that option changes made next reach the defaults, not the
 * annotation selected before.
 */
export function chooseTool(state: EditorState, activeTool: Tool): EditorState {
  return { ...state, activeTool, selectedObjectIds: [] };
}

/** The values of the selected annotation, and the defaults where it has none. */
export function shownOptions<Category extends OptionsCategory>(
  state: EditorState,
  category: Category,
): ToolOptions[Category] {
  const defaults = state.toolOptions[category];
  // The test against the defaults keeps out fields such as id and position. Zero counts as unset
  // except for the opacity, where it means fully transparent.
  const own = Object.entries(selectionIn(state, category) ?? {}).filter(([name, value]) => {
    const isUnset = value === undefined || value === '' || (value === 0 && name !== 'opacity');
    return name in defaults && !isUnset;
  });
  // A shape without a fill has none, whatever the default is.
  const noFill = category === 'shape' && selectionIn(state, category) && { fill: null };
  // The order matters: the missing fill overrides the default, and the annotation's own fill, if
  // it has one, overrides both.
  return { ...defaults, ...noFill, ...Object.fromEntries(own) };
}

export function changeOptions<Category extends OptionsCategory>(
  state: EditorState,
  category: Category,
  change: Partial<ToolOptions[Category]>,
): EditorState {
  // An overlay and a fill exclude each other, so turning the overlay on clears the fill in the
  // defaults and in the selection alike.
  const fields = 'overlay' in change && change.overlay ? { ...change, fill: null } : change;
  const toolOptions = {
    ...state.toolOptions,
    [category]: { ...state.toolOptions[category], ...fields },
  };
  const selected = selectionIn(state, category);
  if (!selected) return { ...state, toolOptions };
  const changed: Annotation = { ...selected, ...fields };
  // A new font size can change how the text wraps, so the stored height is computed again.
  return overwrite(
    { ...state, toolOptions },
    changed.type === 'text' ? withWrappedHeight(changed) : changed,
  );
}

/**
 * The mode is remembered even when no blur is selected, since the next blur drawn takes it.
 */
export function setBlurMode(state: EditorState, blurMode: BlurType): EditorState {
  const selected = singleSelection(state);
  if (selected?.type !== 'blur' || shownBlurType(selected) === blurMode)
    return { ...state, blurMode };
  return overwrite({ ...state, blurMode }, withBlurMode(selected, blurMode, state.toolOptions));
}

/**
 * Changes the counter of the current entry, from which `press` numbers the next badge.
 */
export function setNextNumber(state: EditorState, actionNumberCounter: number): EditorState {
  return saveState(state, { actionNumberCounter }, 'overwrite');
}

/**
 * Asks for the category as the move tool would see it, so the result depends on the selected
 * annotation and not on the active tool.
 */
function selectionIn(state: EditorState, category: OptionsCategory): Annotation | undefined {
  const selected = singleSelection(state);
  return selected && getOptionsCategory('move', [selected]) === category ? selected : undefined;
}

function overwrite(state: EditorState, annotation: Annotation): EditorState {
  return saveState(state, { objects: objectsWith(state, [annotation]) }, 'overwrite');
}
