import { createStore, type StoreApi } from 'zustand/vanilla';
import { shownBlurType } from '#model/annotation/create';
import {
  currentEntry,
  initialState,
  singleSelection,
  type EditorState,
  type StateChange,
} from './state';
import { fitViewToImage } from './view';

/** The store of one open editor. `update` is the only way to change it. */
export interface EditorStore extends Omit<StoreApi<EditorState>, 'setState'> {
  update(change: StateChange | Partial<EditorState>): void;
}

export function createEditorStore(initial: Partial<EditorState> = {}): EditorStore {
  const { setState, ...store } = createStore<EditorState>(() => ({ ...initialState, ...initial }));
  return {
    ...store,
    update(change) {
      const before = store.getState();
      const after = typeof change === 'function' ? change(before) : { ...before, ...change };
      if (after !== before) setState(followChange(before, after), true);
    },
  };
}

/** Whatever caused it, a new picture is fitted, and the blur mode is that of a selected blur. */
function followChange(before: EditorState, after: EditorState): EditorState {
  const hasNewPicture = currentEntry(before)?.baseImage !== currentEntry(after)?.baseImage;
  const state = hasNewPicture ? fitViewToImage(after) : after;
  const selected = singleSelection(state);
  if (selected?.type !== 'blur') return state;
  return { ...state, blurMode: shownBlurType(selected) };
}
