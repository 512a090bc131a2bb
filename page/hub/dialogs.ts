/** Opens the main window's dialogs by name, from any area. Their table is `page/main/dialogs.ts`. */
import type { OpenDialog } from './state';
import { changeHub, currentHub } from './store';

/** The props of each dialog, by name. The table of dialogs fills this in, since the hub may not import it. */
export interface DialogRegistry {}

export type DialogName = keyof DialogRegistry;

let lastId = 0;

/**
 * Opens a dialog above the others, in place of an open one of the same name. `onClosed` runs however it ends: also
 * when the user signs out or its guide is closed.
 */
export function openDialog<Name extends DialogName>(
  name: Name,
  props: DialogRegistry[Name],
  onClosed?: () => void,
): void {
  closeDialog(name);
  const { dialogs, currentGuide } = currentHub();
  const dialog = { id: ++lastId, name, props, guideId: currentGuide?.id, onClosed };
  changeHub({ dialogs: [...dialogs, dialog] });
}

export function closeDialog(name: DialogName): void {
  closeDialogs((dialog) => dialog.name === name);
}

export function closeDialogs(matches: (dialog: OpenDialog) => boolean): void {
  const { dialogs } = currentHub();
  const closed = dialogs.filter(matches);
  if (!closed.length) return;
  changeHub({ dialogs: dialogs.filter((dialog) => !closed.includes(dialog)) });
  for (const dialog of closed) dialog.onClosed?.();
}
