import { useEffect, type RefObject } from 'react';
import { isTopLayer } from '#page/ui/overlays/layers';
import { CommandQueue } from '../command-queue';
import { commandForKey } from '../commands';
import type { EditorStore } from '../state/store';

/**
 * Runs the editor's shortcuts while nothing lies above it. It listens on the window, because the focus falls to the
 * body whenever the button that had it is disabled or removed.
 */
export function useEditorKeys(store: EditorStore, layer: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const queue = new CommandQueue(store);
    function handleKeyDown(event: KeyboardEvent) {
      if (!isTopLayer(layer.current) || layer.current?.inert) return;
      if (event.target instanceof Element && event.target.matches('input, textarea')) return;
      const command = commandForKey(store.getState(), event);
      if (!command) return;
      event.preventDefault();
      event.stopPropagation();
      // A key that is held down during a drag would pile up.
      if (!event.repeat || !queue.isHolding) queue.run(command);
    }
    window.addEventListener('keydown', handleKeyDown, { capture: true });
    return () => {
      window.removeEventListener('keydown', handleKeyDown, { capture: true });
      queue.dispose();
    };
  }, [store, layer]);
}
