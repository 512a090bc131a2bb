import { currentHub } from '#page/hub/store';
import { isField } from '#page/ui/keyboard';
import { isModalOpen } from '#page/ui/overlays/layers';
import type { Shortcut } from './shortcuts';

/** Runs the shortcuts, except in fields and under a dialog such as the image editor. Returns the function that stops it. */
export function listenForShortcuts(shortcuts: readonly Shortcut[]): () => void {
  function handleKeyDown(event: KeyboardEvent) {
    if (!(event.ctrlKey || event.metaKey) || isModalOpen() || isField(event.target)) return;
    const { view } = currentHub();
    const key = event.key.toLowerCase();
    const shortcut = shortcuts.find((row) => row.key === key && row.views.includes(view));
    if (!shortcut) return;
    event.preventDefault();
    if (!event.repeat) shortcut.run();
  }
  // An open menu stops key events from bubbling, and the New menu shows these very shortcuts.
  window.addEventListener('keydown', handleKeyDown, { capture: true });
  return () => window.removeEventListener('keydown', handleKeyDown, { capture: true });
}
