/** The main window's shortcuts, each with Ctrl or Cmd. A feature adds its row here; the editor has a table of its own. */
import { newGuideEntries } from '#page/create/menu/entries';
import { openAssistant } from '#page/hub/assistant';
import type { View } from '#page/hub/state';
import { focusSearchBox } from '#page/library/search-query';

export interface Shortcut {
  /** The key's character, in lower case. */
  readonly key: string;
  readonly views: readonly View[];
  /** Reads what it needs when it runs, so it acts on the state at the key press. */
  run(): void;
}

export const shortcuts: readonly Shortcut[] = [
  { key: 'f', views: ['library', 'viewer'], run: focusSearchBox },
  { key: 'a', views: ['library', 'viewer'], run: () => openAssistant() },
  ...newGuideEntries.flatMap<Shortcut>((entry) =>
    entry.shortcutKey
      ? { key: entry.shortcutKey, views: ['library'], run: () => entry.action() }
      : [],
  ),
];
