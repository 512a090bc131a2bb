/** Adding annotations, and what can be done with the selected ones. */
import type { Annotation } from '#model/annotation/annotation';
import { createCopies } from '#model/annotation/create';
import { addAnnotations, type EditorHistoryState } from '#model/annotation/editor-entry';
import { moveAnnotation } from '#model/annotation/transform';
import type { Point } from '#model/geometry';
import {
  isSelected,
  newAnnotationId,
  objectsOf,
  objectsWith,
  saveState,
  selectedObjects,
  type EditorState,
} from './state';

/** Adds annotations as one step, selected and ready to be moved. */
export function addAndSelect(
  state: EditorState,
  added: readonly Annotation[],
  fields: Partial<EditorHistoryState> = {},
): EditorState {
  // The objects come last, so an `objects` among the given fields would be replaced. It is one
  // pushed entry, so a single undo takes back the annotations and the fields together, while the
  // tool and the selection lie outside the history.
  return {
    ...saveState(state, { ...fields, objects: addAnnotations(objectsOf(state), added) }),
    activeTool: 'move',
    selectedObjectIds: added.map(({ id }) => id),
  };
}

/** Selects nothing if all were selected. */
export function toggleSelectAll(state: EditorState): EditorState {
  // A picture without annotations counts as fully selected, which gives an empty selection either
  // way.
  const hasAll = unselectedObjects(state).length === 0;
  return { ...state, selectedObjectIds: hasAll ? [] : objectsOf(state).map(({ id }) => id) };
}

/**
 * The selection is not part of the history, so after an undo the annotations are back but
 * unselected.
 */
export function deleteSelected(state: EditorState): EditorState {
  return { ...saveState(state, { objects: unselectedObjects(state) }), selectedObjectIds: [] };
}

/**
 * Holds the annotations themselves, not their ids, so they can be pasted after the originals are
 * deleted.
 */
export function copySelected(state: EditorState): EditorState {
  return { ...state, clipboard: selectedObjects(state) };
}

export function paste(state: EditorState, corner?: Point): EditorState {
  return addAndSelect(state, createCopies(state.clipboard, newAnnotationId, corner));
}

/**
 * Later annotations are drawn over earlier ones. With 1 and 3 selected, the order 1 2 3 4 becomes
 * 2 4 1 3, so both groups keep their inner order.
 */
export function bringToFront(state: EditorState): EditorState {
  return saveState(state, { objects: [...unselectedObjects(state), ...selectedObjects(state)] });
}

export function sendToBack(state: EditorState): EditorState {
  return saveState(state, { objects: [...selectedObjects(state), ...unselectedObjects(state)] });
}

/**
 * The moved annotations go back to their old places by id, so the drawing order stays.
 */
export function nudgeSelected(state: EditorState, by: Point): EditorState {
  const moved = selectedObjects(state).map((annotation) => moveAnnotation(annotation, by));
  return saveState(state, { objects: objectsWith(state, moved) });
}

function unselectedObjects(state: EditorState): Annotation[] {
  return objectsOf(state).filter((annotation) => !isSelected(state, annotation));
}
