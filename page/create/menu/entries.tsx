/** Every way to start a guide. The New menu, the chooser, the pinned buttons and the shortcuts all read this table. */
import type { ReactNode } from 'react';
import type { TextKey, Translate } from '#locales/translate';
import type { Glyph } from '#page/ui/glyphs';
import { Icon } from '#page/ui/Icon';
import { RecordGradientIcon } from '#page/ui/pictures';
import { isMac } from '#page/ui/platform';
import { handleCreateBlankGuide } from '../blank-guide';
import { startNewRecording } from '../start-recording';

export interface NewGuideEntry {
  /** Also the stored id of its pin. */
  readonly id: string;
  /** Takes the font size of its parent. */
  readonly icon: ReactNode;
  /** The plain icon of its pinned button in the header. */
  readonly pinIcon: Glyph;
  readonly label: TextKey;
  readonly description: TextKey;
  /** Entries of this group are listed under the row "Import", which shows only if it has any. */
  readonly group?: 'import';
  /** The key that runs it together with Ctrl or ⌘. */
  readonly shortcutKey?: string;
  /** The element id of its row in the menu. */
  readonly tutorialId?: string;
  /** The class that animates the icon in the detail panel. */
  readonly animation?: string;
  /** Returns the text of a badge in the detail panel. */
  badge?(t: Translate): string;
  /** Reads the language and the folder when it runs. */
  action(): void;
}

/** In display order. */
export const newGuideEntries: readonly NewGuideEntry[] = [
  {
    id: 'record',
    icon: <RecordGradientIcon />,
    pinIcon: 'fiber_manual_record',
    label: 'creator.recordScreen',
    description: 'creator.tooltips.record',
    shortcutKey: '1',
    tutorialId: 'tutorial-record-screen',
    animation: 'animate-breathe',
    badge: (t) => t('creator.featuredBadge'),
    action: startNewRecording,
  },
  {
    id: 'blank',
    icon: <Icon name="description" className="text-[1em] text-info" />,
    pinIcon: 'description',
    label: 'creator.blankDocument',
    description: 'creator.tooltips.blank',
    shortcutKey: '2',
    animation: 'animate-shrink',
    action: () => void handleCreateBlankGuide(),
  },
];

/** Such as "Ctrl + 1". */
export function shortcutLabel(key: string): string {
  return `${isMac() ? '⌘' : 'Ctrl'} + ${key}`;
}
