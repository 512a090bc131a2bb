import { createContext, use } from 'react';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import type { EditorState } from '../state/state';
import type { EditorStore } from '../state/store';

export const EditorContext = createContext<EditorStore | undefined>(undefined);

export function useEditorStore(): EditorStore {
  const store = use(EditorContext);
  if (!store) throw new Error('This component must be inside an ImageEditor.');
  return store;
}

/** Selects a part of the editor's state. A new object with the same fields causes no render. */
export function useEditor<Part>(selector: (state: EditorState) => Part): Part {
  return useStore(useEditorStore(), useShallow(selector));
}
