/*
 * Builds the context menu of the editing area from the commands that the current state allows. The
 * groups are filtered by each command's own isEnabled, and an entry runs its command through the
 * store when chosen. Stage calls the same filter before it opens the menu, so a menu with nothing
 * in it isn't opened.
 */
import { Fragment } from 'react';
import type { Point } from '#model/geometry';
import { ContextMenu, MenuItem } from '#page/ui/overlays/Menu';
import { isMac } from '#page/ui/platform';
import { useTranslation } from '#page/ui/text/translation';
import { commands, runCommand, type Command } from '../commands';
import type { EditorState } from '../state/state';
import { useEditor, useEditorStore } from './context';

const groups: readonly (readonly Command[])[] = [
  [commands.selectAll],
  [commands.bringToFront, commands.sendToBack],
  [commands.copy, commands.cut, commands.paste],
  [commands.delete],
];

/** The entries that can act, in their groups. */
export function menuEntries(state: EditorState): Command[][] {
  // Commands are filtered before groups, because a group can become empty only in the first step.
  // An empty group left in would draw a stray rule.
  return groups
    .map((group) => group.filter((command) => command.isEnabled(state)))
    .filter((group) => group.length > 0);
}

export interface MenuPosition {
  /** In the window. */
  readonly at: Point;
  /** In the picture. */
  readonly pastePos: Point;
}

/**
 * A chosen command runs on the state at that moment, not on the one last rendered, and is given
 * pastePos, which is in picture coordinates.
 */
export function EditorMenu({ at, pastePos, onClose }: MenuPosition & { onClose(): void }) {
  const { t } = useTranslation();
  const store = useEditorStore();
  const entries = menuEntries(useEditor((state) => state));
  return (
    <ContextMenu at={at} onClose={onClose}>
      {entries.map((group, index) => (
        <Fragment key={group[0]?.label}>
          {index > 0 && <hr />}
          {group.map((command) => (
            <MenuItem
              key={command.label}
              icon={command.icon}
              danger={command === commands.delete}
              shortcut={shortcutOf(command)}
              onSelect={() => store.update((state) => runCommand(state, command, pastePos))}
            >
              {t(command.label)}
            </MenuItem>
          ))}
        </Fragment>
      ))}
    </ContextMenu>
  );
}

/**
 * Only the first of ctrlKeys is shown: ['c'] gives "Cmd + C" on a Mac and "Ctrl + C" elsewhere.
 * Without keys, letter is undefined and so is the result.
 */
function shortcutOf({ ctrlKeys: [letter] = [] }: Command): string | undefined {
  const modifier = isMac() ? 'Cmd' : 'Ctrl';
  return letter && `${modifier} + ${letter.toUpperCase()}`;
}
