/** The commands of the editor. Buttons, the context menu and the keyboard all read these records. */
import type { TextKey } from '#locales/translate';
import { canRedo, canUndo } from '#model/annotation/history';
import type { Point } from '#model/geometry';
import type { Glyph } from '#page/ui/glyphs';
import {
  bringToFront,
  copySelected,
  deleteSelected,
  nudgeSelected,
  paste,
  sendToBack,
  toggleSelectAll,
} from './state/selection';
import {
  changeHistory,
  objectsOf,
  selectedObjects,
  singleSelection,
  type EditorState,
} from './state/state';
import { commitText } from './state/typing';
import { zoomBy } from './state/view';

/**
 * `run` takes a state and returns the next one without touching the store, so actions can be
 * chained, and `CommandQueue` can pass the result to the store's `update`.
 */
export interface Action {
  isEnabled(state: EditorState): boolean;
  /** `at` is the place in the picture where the context menu was opened. */
  run(state: EditorState, at?: Point): EditorState;
}

/**
 * An action that buttons and menus can show. Nudges are plain actions, as they have neither label
 * nor icon.
 */
export interface Command extends Action {
  readonly label: TextKey;
  readonly icon: Glyph;
  /** Lower-case letters, with Ctrl or Cmd. The first is the one that is shown. */
  readonly ctrlKeys?: readonly string[];
  /** Keys without Ctrl or Cmd. */
  readonly keys?: readonly string[];
}

/**
 * A factor, not a difference: zooming out multiplies by 1 / 1.2, so that one step in and one step
 * out cancel each other.
 */
const ZOOM_STEP = 1.2;
const LARGE_NUDGE = 10;

const hasSelection = (state: EditorState) => selectedObjects(state).length > 0;
/**
 * Compares with undefined, so `singleSelection` has to return exactly that when none or several
 * are selected.
 */
const hasSingleSelection = (state: EditorState) => singleSelection(state) !== undefined;

export const commands = {
  undo: {
    label: 'richTextEditor.contextMenu.undo',
    icon: 'undo',
    ctrlKeys: ['z'],
    isEnabled: ({ history }) => canUndo(history),
    run: (state) => changeHistory(state, { type: 'undo' }),
  },
  redo: {
    label: 'richTextEditor.contextMenu.redo',
    icon: 'redo',
    ctrlKeys: ['y', 'r'],
    isEnabled: ({ history }) => canRedo(history),
    run: (state) => changeHistory(state, { type: 'redo' }),
  },
  selectAll: {
    label: 'imageEditor.tools.selectAll',
    icon: 'select_all',
    ctrlKeys: ['a'],
    isEnabled: (state) => objectsOf(state).length > 0,
    run: toggleSelectAll,
  },
  bringToFront: {
    label: 'imageEditor.contextMenu.bringToFront',
    icon: 'arrow_upward',
    isEnabled: hasSingleSelection,
    run: bringToFront,
  },
  sendToBack: {
    label: 'imageEditor.contextMenu.sendToBack',
    icon: 'arrow_downward',
    isEnabled: hasSingleSelection,
    run: sendToBack,
  },
  copy: {
    label: 'imageEditor.contextMenu.copy',
    icon: 'content_copy',
    ctrlKeys: ['c'],
    isEnabled: hasSelection,
    run: copySelected,
  },
  cut: {
    label: 'imageEditor.contextMenu.cut',
    icon: 'content_cut',
    ctrlKeys: ['x'],
    isEnabled: hasSelection,
    // The copy comes first and its result is what gets deleted from, so the filled clipboard and
    // the deletion arrive in one state. The other way round, the objects would be gone before they
    // could be copied.
    run: (state) => deleteSelected(copySelected(state)),
  },
  paste: {
    label: 'imageEditor.contextMenu.paste',
    icon: 'content_paste',
    ctrlKeys: ['v'],
    isEnabled: ({ clipboard }) => clipboard.length > 0,
    run: paste,
  },
  delete: {
    label: 'imageEditor.tools.deleteSelected',
    icon: 'delete',
    keys: ['Delete', 'Backspace'],
    isEnabled: hasSelection,
    run: deleteSelected,
  },
  zoomOut: {
    label: 'imageEditor.tools.zoomOut',
    icon: 'zoom_out',
    isEnabled: () => true,
    run: (state) => zoomBy(state, 1 / ZOOM_STEP),
  },
  zoomIn: {
    label: 'imageEditor.tools.zoomIn',
    icon: 'zoom_in',
    isEnabled: () => true,
    run: (state) => zoomBy(state, ZOOM_STEP),
  },
} satisfies Record<string, Command>;

/** Commits an open text first. Does nothing during a drag, whose undo step is not finished yet. */
export function runCommand(before: EditorState, command: Action, at?: Point): EditorState {
  // Returns the very same state, with an open text left uncommitted. `CommandQueue` waits for
  // `interaction` and `pendingCrop` but not for `busy`, so a command that comes while only `busy`
  // is set is dropped here.
  if (before.interaction || before.busy) return before;
  // Has to come before `isEnabled`, because the commit can change the history and the objects that
  // the command is judged by.
  const state = commitText(before);
  // A disabled command still returns the committed state, not `before`.
  return command.isEnabled(state) ? command.run(state, at) : state;
}

/**
 * Unit steps, with y growing downwards. `Partial` makes the lookup of any other key come out as
 * undefined, which the caller tests for.
 */
const arrows: Readonly<Partial<Record<string, Point>>> = {
  ArrowUp: { x: 0, y: -1 },
  ArrowDown: { x: 0, y: 1 },
  ArrowLeft: { x: -1, y: 0 },
  ArrowRight: { x: 1, y: 0 },
};

type KeyPress = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'shiftKey'>;

/** Ctrl combinations are the editor's even with nothing to act on; other keys only when they act. */
export function commandForKey(state: EditorState, press: KeyPress): Action | undefined {
  // Widened to `Command`, because `satisfies` keeps the exact type of each record, and some of
  // those have no `ctrlKeys` or `keys`.
  const all: readonly Command[] = Object.values(commands);
  const { key, ctrlKey, metaKey, shiftKey } = press;
  // Lower case, since Caps Lock makes the key arrive as 'Z'. `isEnabled` is not asked here;
  // `runCommand` asks it later.
  if (ctrlKey || metaKey) return all.find(({ ctrlKeys }) => ctrlKeys?.includes(key.toLowerCase()));
  const arrow = arrows[key];
  const command = arrow
    ? nudge(arrow, shiftKey ? LARGE_NUDGE : 1)
    : all.find(({ keys }) => keys?.includes(key));
  return command?.isEnabled(state) ? command : undefined;
}

/**
 * Builds a new action for each key press. Shift with ArrowLeft gives { x: -1, y: 0 } and 10, and
 * so moves the selection by { x: -10, y: 0 }.
 */
function nudge({ x, y }: Point, distance: number): Action {
  return {
    isEnabled: hasSelection,
    run: (state) => nudgeSelected(state, { x: x * distance, y: y * distance }),
  };
}
