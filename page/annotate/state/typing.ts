/** Typing into a text annotation. Keys overwrite the current entry; the commit makes one undo step of them. */
import type { TextAnnotation } from '#model/annotation/annotation';
import { calculateTextHeight } from '#page/drawing/annotations/text';
import {
  changeHistory,
  currentEntry,
  objectsOf,
  objectsWith,
  saveState,
  type EditorState,
} from './state';

export function openText(state: EditorState): TextAnnotation | undefined {
  const annotation = objectsOf(state).find(({ id }) => id === state.typing?.id);
  return annotation?.type === 'text' ? annotation : undefined;
}

/**
 * The entry kept here is the one that `commitText` puts back. Later keys replace the current entry
 * with new objects, so this one stays as it was.
 */
export function startTyping(state: EditorState, id: number): EditorState {
  const before = currentEntry(state);
  return before ? { ...state, selectedObjectIds: [id], typing: { id, before } } : state;
}

export function withWrappedHeight(text: TextAnnotation): TextAnnotation {
  return { ...text, height: calculateTextHeight(text) };
}

/**
 * Without an open text the very same state comes back, which the store takes as no change.
 */
export function typeText(state: EditorState, text: string): EditorState {
  const open = openText(state);
  if (!open) return state;
  const objects = objectsWith(state, [withWrappedHeight({ ...open, text })]);
  return saveState(state, { objects }, 'overwrite');
}

/** Closes the text box, if it is open. A blank text is removed. */
export function commitText(state: EditorState): EditorState {
  const { typing } = state;
  const typed = currentEntry(state);
  if (!typing || !typed) return state;
  // Also true if the open text no longer exists; the filter below then finds nothing to remove
  // under that id.
  const isBlank = !openText(state)?.text.trim();
  const objects = typed.objects.filter(({ id }) => !isBlank || id !== typing.id);
  // The order matters: the entry from before the first key first takes the place of the typed one,
  // then the typed one is pushed on top. One undo thus goes back to before the typing, however
  // many keys there were.
  const restored = changeHistory(state, { type: 'overwrite', entry: typing.before });
  return { ...saveState(restored, { ...typed, objects }), typing: undefined };
}
