/** What the pointer does on the editing area. Positions come in screen pixels, from the area's corner. */
import type { Annotation } from '#model/annotation/annotation';
import { getNormalizedRect } from '#model/annotation/boxes';
import {
  createBadge,
  createClickMarker,
  createFromDrag,
  createText,
  type Drag,
} from '#model/annotation/create';
import { findObjectAtPos, getHandleAtPos } from '#model/annotation/hit-test';
import { resizeAnnotation } from '#model/annotation/resize';
import { moveAnnotation } from '#model/annotation/transform';
import { panView, toPicture } from '#model/annotation/view';
import { clamp } from '#model/clamp';
import { relativeTo, type Point, type Rect, type Size } from '#model/geometry';
import { calculateTextHeight, LINE_HEIGHT } from '#page/drawing/annotations/text';
import { currentTranslation } from '#page/ui/text/translation';
import { addAndSelect } from './selection';
import {
  changeHistory,
  currentEntry,
  isSelected,
  newAnnotationId,
  objectsOf,
  objectsWith,
  saveState,
  selectedObjects,
  singleSelection,
  type EditorState,
} from './state';
import { startTyping } from './typing';

/** In picture pixels. A drag that is no longer draws nothing. */
const DRAG_THRESHOLD = 3;
/** In screen pixels. */
const NEW_TEXT_WIDTH = 300;

/**
 * Starts a drag, or places a text, badge or marker at once. A press during another interaction is
 * ignored, because replacing it would lose the originals that its release compares with.
 */
export function press(state: EditorState, at: Point, shiftKey = false): EditorState {
  const entry = currentEntry(state);
  if (!entry || state.busy || state.interaction) return state;
  const { activeTool: tool, toolOptions, viewTransform } = state;
  const point = toPicture(viewTransform, at);
  switch (tool) {
    case 'move':
      return grab(state, at, shiftKey);
    case 'text':
      return placeText(state, point, entry.baseImage);
    case 'numbering': {
      const number = entry.actionNumberCounter;
      const badge = createBadge(newAnnotationId(), point, number, toolOptions);
      // The raised counter goes in together with the badge, so undoing the badge also gives its
      // number back.
      return addAndSelect(state, [badge], { actionNumberCounter: number + 1 });
    }
    case 'clickPoint': {
      const { color } = toolOptions.clickPoint;
      return addAndSelect(state, [createClickMarker(newAnnotationId(), point, color)]);
    }
    default: {
      // Start and end are the same at first, so a release without movement has length 0 and draws
      // nothing. The history is not touched until the release.
      const path = { start: point, end: point, points: [point] };
      return { ...state, selectedObjectIds: [], interaction: { type: 'drawing', tool, ...path } };
    }
  }
}

/** A move or resize is pushed here, and each move of the pointer overwrites that step. */
function grab(state: EditorState, at: Point, shiftKey: boolean): EditorState {
  const { viewTransform, selectedObjectIds: ids } = state;
  const start = toPicture(viewTransform, at);
  // Handles come before hit testing, so a handle of the selected annotation can be grabbed even
  // where another annotation lies under it.
  const original = singleSelection(state);
  const handle = original && getHandleAtPos(original, start, viewTransform.scale);
  if (handle)
    return { ...saveState(state, {}), interaction: { type: 'resizing', handle, original } };

  const hit = objectAt(state, at);
  if (!hit) return { ...state, selectedObjectIds: [], interaction: { type: 'panning', last: at } };
  // With Shift, a selected annotation leaves the selection and the drag moves the rest. That may
  // be nobody, in which case the release takes the pushed step back.
  const toggled = isSelected(state, hit) ? ids.filter((id) => id !== hit.id) : [...ids, hit.id];
  const next = shiftKey ? { ...state, selectedObjectIds: toggled } : selectAt(state, at);
  const originals = selectedObjects(next);
  // The originals are kept as they were at the press. `drag` computes from them and `release`
  // compares with them.
  return { ...saveState(next, {}), interaction: { type: 'moving', start, originals } };
}

/** Near an edge the box moves into the picture, since what lies outside is not drawn. */
function placeText(state: EditorState, { x, y }: Point, picture: Size): EditorState {
  const { toolOptions, viewTransform } = state;
  // The width looks the same on screen at any zoom: at scale 0.5 it is 600 picture pixels.
  // Limiting it to the picture keeps the upper bound for x from going below 0.
  const width = Math.min(NEW_TEXT_WIDTH / viewTransform.scale, picture.width);
  const height = toolOptions.text.fontSize * LINE_HEIGHT;
  const fields = {
    x: clamp(x, 0, picture.width - width),
    y: clamp(y, 0, picture.height - height),
    width,
    height,
    text: currentTranslation().t('imageEditor.tools.text'),
  };
  const text = createText(newAnnotationId(), fields, toolOptions);
  // The text has to be added first, since typing refers to it by its id.
  return startTyping(addAndSelect(state, [text]), text.id);
}

export function drag(state: EditorState, at: Point): EditorState {
  const { interaction, viewTransform } = state;
  const point = toPicture(viewTransform, at);
  // Replaces the step that `grab` pushed, so a drag of a hundred moves is still one undo step.
  const overwrite = (changed: readonly Annotation[]) =>
    saveState(state, { objects: objectsWith(state, changed) }, 'overwrite');
  switch (interaction?.type) {
    case 'panning':
      // Panning adds up: the distance since the last event, in screen pixels, goes onto the
      // current view, so `last` must advance each time.
      return {
        ...state,
        viewTransform: panView(viewTransform, relativeTo(interaction.last, at)),
        isFitted: false,
        interaction: { ...interaction, last: at },
      };
    case 'moving': {
      const by = relativeTo(interaction.start, point);
      // Measured from the start of the drag and applied to the originals, so nothing accumulates.
      // An annotation at x 10 dragged from 50 to 80 is at 40, whatever positions came between.
      return overwrite(interaction.originals.map((original) => moveAnnotation(original, by)));
    }
    case 'resizing': {
      const { original, handle } = interaction;
      return overwrite([resizeAnnotation(original, handle, point, calculateTextHeight)]);
    }
    case 'drawing': {
      // Only freehand needs the whole path. Other tools are described by start and end.
      const points = interaction.tool === 'freehand' ? [...interaction.points, point] : [];
      return { ...state, interaction: { ...interaction, end: point, points } };
    }
    case undefined:
      return state;
  }
}

/** Ends a drag; without a position, where it last was. A crop is left in `pendingCrop`. */
export function release(before: EditorState, at?: Point): EditorState {
  // A drawing is first extended to the point of release. Moves and resizes keep the position of
  // their last `drag`.
  const { interaction } = at && before.interaction?.type === 'drawing' ? drag(before, at) : before;
  if (!interaction) return before;
  const state = { ...before, interaction: undefined };
  switch (interaction.type) {
    case 'panning':
      return state;
    case 'moving':
      return takeBackIfUnchanged(state, interaction.originals);
    case 'resizing':
      return takeBackIfUnchanged(state, [interaction.original]);
    case 'drawing': {
      const { tool, start, end } = interaction;
      // From 10, 10 to 12, 12 the length is about 2.8, so nothing is drawn and the tool stays
      // active.
      if (Math.hypot(end.x - start.x, end.y - start.y) <= DRAG_THRESHOLD) return state;
      if (tool === 'crop') return { ...state, pendingCrop: cropAreaOf(interaction) };
      const { toolOptions, blurMode } = state;
      const drawn = createFromDrag(newAnnotationId(), tool, interaction, toolOptions, blurMode);
      // Only a new blur changes the offer. Drawing something else leaves the earlier id in place.
      const offeredBlurId = tool === 'blur' ? drawn.id : state.offeredBlurId;
      return { ...addAndSelect(state, [drawn]), offeredBlurId };
    }
  }
}

/**
 * A drag straight down passes the threshold but has a width of 0, so it gives no area.
 */
function cropAreaOf({ start, end }: Drag): Rect | undefined {
  const area = getNormalizedRect(start, end);
  return area.width >= 1 && area.height >= 1 ? area : undefined;
}

/**
 * `grab` pushes a step before it is known whether anything will move. A plain click, or a drag
 * that ends where it began, must not leave that step behind.
 */
function takeBackIfUnchanged(state: EditorState, originals: readonly Annotation[]): EditorState {
  const isUnchanged = originals.every((original) => {
    const now = objectsOf(state).find(({ id }) => id === original.id);
    // An annotation that is no longer found compares as changed, so the step is kept.
    return (['x', 'y', 'width', 'height'] as const).every((key) => now?.[key] === original[key]);
  });
  return isUnchanged ? changeHistory(state, { type: 'takeBack' }) : state;
}

/**
 * Opens a text for typing, with the move tool only. Typing that is already going on is not
 * restarted.
 */
export function doubleClick(state: EditorState, at: Point): EditorState {
  if (state.activeTool !== 'move' || state.typing || state.busy) return state;
  const hit = objectAt(state, at);
  return hit?.type === 'text' ? startTyping(state, hit.id) : state;
}

/** Selects the annotation under the pointer alone, unless it is already part of the selection. */
export function selectAt(state: EditorState, at: Point): EditorState {
  // Keeping a selection that includes the hit is what lets `grab` move several annotations
  // together.
  const hit = objectAt(state, at);
  return hit && !isSelected(state, hit) ? { ...state, selectedObjectIds: [hit.id] } : state;
}

function objectAt(state: EditorState, at: Point): Annotation | undefined {
  const { viewTransform } = state;
  return findObjectAtPos(objectsOf(state), toPicture(viewTransform, at), viewTransform.scale);
}

/**
 * The order sets the priority: being busy hides everything else, and a running drag hides the
 * tool's own cursor. Drawing has no case here and keeps the cursor of its tool.
 */
export function getCursor({ interaction, activeTool, busy }: EditorState): string {
  if (busy) return 'progress';
  if (interaction?.type === 'panning' || interaction?.type === 'moving') return 'grabbing';
  if (interaction?.type === 'resizing')
    return ['tl', 'br'].includes(interaction.handle) ? 'nwse-resize' : 'nesw-resize';
  if (activeTool === 'move') return 'grab';
  return activeTool === 'text' ? 'text' : 'crosshair';
}
