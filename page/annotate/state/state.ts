/** The state of an open image editor. The other files of this folder are functions from one state to the next. */
import type { Annotation, BlurType } from '#model/annotation/annotation';
import type { Drag, DraggedType } from '#model/annotation/create';
import type { EditorHistoryState } from '#model/annotation/editor-entry';
import { reduceHistory, type History, type HistoryAction } from '#model/annotation/history';
import type { Handle } from '#model/annotation/hit-test';
import { defaultToolOptions, type ToolOptions } from '#model/annotation/tool-options';
import type { ViewTransform } from '#model/annotation/view';
import type { Point, Rect, Size } from '#model/geometry';
import { timeId } from '#model/guide/time-id';
import { defaultToolOrder, type Tool } from '../tools';

/** A drag that is under way. Points are in picture pixels, except that of panning. */
export type Interaction =
  | { readonly type: 'panning'; readonly last: Point }
  | { readonly type: 'moving'; readonly start: Point; readonly originals: readonly Annotation[] }
  | { readonly type: 'resizing'; readonly handle: Handle; readonly original: Annotation }
  | ({ readonly type: 'drawing'; readonly tool: DraggedType | 'crop' } & Drag);

export interface EditorState {
  /** Undefined while the frame is loading, and if it cannot be loaded. */
  readonly history: History<EditorHistoryState> | undefined;
  readonly hasLoadFailed: boolean;
  /** A picture is being made or saved: nothing can be drawn or undone until that ends. */
  readonly busy: 'picture' | 'saving' | undefined;
  /** Stays marked while the cropped picture is being made. */
  readonly pendingCrop: Rect | undefined;
  readonly isMassCropOn: boolean;
  /** The newly drawn blur for which auto-blur is on offer. */
  readonly offeredBlurId: number | undefined;

  readonly selectedObjectIds: readonly number[];
  /** The text that is open in the text box, and the entry from before its first key. */
  readonly typing: { readonly id: number; readonly before: EditorHistoryState } | undefined;
  readonly interaction: Interaction | undefined;
  readonly clipboard: readonly Annotation[];

  readonly activeTool: Tool;
  readonly toolOptions: ToolOptions;
  readonly toolOrder: readonly Tool[];
  readonly blurMode: BlurType;

  /** The size of the editing area. */
  readonly area: Size;
  readonly viewTransform: ViewTransform;
  /** The scale follows the size of the area, until the user zooms or pans. */
  readonly isFitted: boolean;
}

export type StateChange = (state: EditorState) => EditorState;

export const initialState: EditorState = {
  history: undefined,
  hasLoadFailed: false,
  busy: undefined,
  pendingCrop: undefined,
  isMassCropOn: false,
  offeredBlurId: undefined,
  selectedObjectIds: [],
  typing: undefined,
  interaction: undefined,
  clipboard: [],
  activeTool: 'move',
  toolOptions: defaultToolOptions,
  toolOrder: defaultToolOrder,
  blurMode: 'gaussian',
  area: { width: 0, height: 0 },
  viewTransform: { scale: 1, offsetX: 0, offsetY: 0 },
  isFitted: true,
};

export function newAnnotationId(): number {
  return Number(timeId(''));
}

export function currentEntry(state: EditorState): EditorHistoryState | undefined {
  return state.history?.current;
}

export function objectsOf(state: EditorState): readonly Annotation[] {
  return currentEntry(state)?.objects ?? [];
}

export function isSelected(state: EditorState, { id }: Annotation): boolean {
  return state.selectedObjectIds.includes(id);
}

/** In drawing order. An undo can leave ids in the selection that no annotation has. */
export function selectedObjects(state: EditorState): Annotation[] {
  return objectsOf(state).filter((annotation) => isSelected(state, annotation));
}

/** The selected annotation, if there is exactly one. */
export function singleSelection(state: EditorState): Annotation | undefined {
  const selected = selectedObjects(state);
  return selected.length === 1 ? selected[0] : undefined;
}

export function changeHistory(
  state: EditorState,
  action: HistoryAction<EditorHistoryState>,
): EditorState {
  return state.history ? { ...state, history: reduceHistory(state.history, action) } : state;
}

/** Merges fields over the current entry: as a new undo step, or in its place. */
export function saveState(
  state: EditorState,
  fields: Partial<EditorHistoryState>,
  type: 'push' | 'overwrite' = 'push',
): EditorState {
  const current = currentEntry(state);
  return current ? changeHistory(state, { type, entry: { ...current, ...fields } }) : state;
}

/** The current annotations, with those of the same ids replaced by these. */
export function objectsWith(state: EditorState, changed: readonly Annotation[]): Annotation[] {
  return objectsOf(state).map((old) => changed.find(({ id }) => id === old.id) ?? old);
}
