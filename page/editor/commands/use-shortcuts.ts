import { useEffect } from 'react';
import { currentHub } from '#page/hub/store';
import { isField } from '#page/ui/keyboard';
import { isModalOpen } from '#page/ui/overlays/layers';
import { isReadOnly } from '../open-guide';
import { endOf } from './command';
import { type Shortcut, shortcuts } from './shortcuts';

/** Runs the table of shortcuts while the editor is shown. */
export function useShortcuts(): void {
  useEffect(() => {
    window.addEventListener('keydown', handleKeyDown);
    return () => window.removeEventListener('keydown', handleKeyDown);
  }, []);
}

function handleKeyDown(event: KeyboardEvent): void {
  const shortcut = shortcuts.find((candidate) => matches(candidate, event));
  const hub = currentHub();
  if (!shortcut || !hub.currentGuide || hub.view !== 'viewer') return;
  if (isReadOnly(hub) || isModalOpen() || isField(event.target)) return;
  event.preventDefault();
  if (!event.repeat) void shortcut.run(endOf(hub.currentGuide));
}

function matches({ key, shift = false }: Shortcut, event: KeyboardEvent): boolean {
  if (!(event.ctrlKey || event.metaKey) || event.altKey || event.shiftKey !== shift) return false;
  // With Shift, a digit key types another character on each keyboard layout.
  return event.key.toUpperCase() === key || event.code === `Digit${key}`;
}
