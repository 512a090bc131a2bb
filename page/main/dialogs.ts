/**
 * Every dialog of the main window. `openDialog('name', props)` shows one; the types of its props come from here.
 *
 *   rename: dialog(async () => (await import('#page/library/RenameDialog')).RenameDialog),
 */
import type { DialogTable, PropsByName } from './DialogHost';

export const dialogs = {} satisfies DialogTable;

declare module '#page/hub/dialogs' {
  interface DialogRegistry extends PropsByName<typeof dialogs> {}
}
