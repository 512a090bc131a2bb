import { useEffect, type RefObject } from 'react';
import { isTopLayer } from '#page/ui/layers';
import { commandForKey, runCommand } from '../commands';
import type { EditorStore } from '../state/store';

/**
 * Runs the editor's shortcuts while nothing lies above it. It listens on the window, because the focus falls to the
 * body whenever the button that had it is disabled or removed.
 */
export function useEditorKeys(store: EditorStore, layer: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    function handleKeyDown(event: KeyboardEvent) {
      if (!isTopLayer(layer.current) || layer.current?.inert) return;
      if (event.target instanceof Element && event.target.matches('input, textarea')) return;
      const command = commandForKey(store.getState(), event);
      if (!command) return;
      event.preventDefault();
      event.stopPropagation();
      store.update((state) => runCommand(state, command));
    }
    window.addEventListener('keydown', handleKeyDown, { capture: true });
    return () => window.removeEventListener('keydown', handleKeyDown, { capture: true });
  }, [store, layer]);
}
