/** Every way to start a guide. The New menu, the chooser, the pinned buttons and the shortcuts all read this table. */
import type { ReactNode } from 'react';
import type { TextKey, Translate } from '#locales/translate';
import { openDialog } from '#page/hub/dialogs';
import type { Glyph } from '#page/ui/glyphs';
import { Icon } from '#page/ui/Icon';
import { AIGradientIcon, RecordGradientIcon, YoutubeIcon } from '#page/ui/pictures';
import { isMac } from '#page/ui/platform';
import { type TutorialTarget, tutorialTargets } from '#page/ui/tutorial-targets';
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
  readonly tutorialId?: TutorialTarget;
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
    tutorialId: tutorialTargets.recordScreen,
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
  {
    id: 'ask_ai',
    icon: <AIGradientIcon className="text-[1em]" />,
    pinIcon: 'smart_toy',
    label: 'creator.askAI',
    description: 'creator.tooltips.askAI',
    shortcutKey: '3',
    animation: 'animate-turn',
    action: () => openDialog('askAi', {}),
  },
  {
    id: 'import_url',
    icon: <Icon name="language" className="text-[1em] text-info" />,
    pinIcon: 'language',
    label: 'creator.importUrl',
    description: 'creator.tooltips.importUrl',
    group: 'import',
    action: () => openDialog('importUrl', {}),
  },
  {
    id: 'import_video',
    icon: <Icon name="movie" className="text-[1em] text-warning" />,
    pinIcon: 'movie',
    label: 'creator.uploadVideoLocal',
    description: 'creator.tooltips.upload',
    group: 'import',
    action: () => openDialog('creator', { uploadMode: 'local' }),
  },
  {
    id: 'import_youtube',
    icon: <YoutubeIcon className="text-danger" />,
    pinIcon: 'play_circle',
    label: 'creator.importYoutube',
    description: 'creator.tooltips.youtube',
    group: 'import',
    badge: () => 'Beta',
    action: () => openDialog('creator', { uploadMode: 'youtube' }),
  },
  {
    id: 'import_docx',
    icon: <Icon name="article" className="text-[1em] text-info" />,
    pinIcon: 'article',
    label: 'creator.importDocx',
    description: 'creator.tooltips.importDocx',
    group: 'import',
    action: () => openDialog('creator', { uploadMode: 'docx' }),
  },
  {
    id: 'import_pdf',
    icon: <Icon name="picture_as_pdf" className="text-[1em] text-danger" />,
    pinIcon: 'picture_as_pdf',
    label: 'pdfImport.title',
    description: 'pdfImport.description',
    group: 'import',
    action: () => openDialog('creator', { uploadMode: 'pdf' }),
  },
  {
    id: 'import_images',
    icon: <Icon name="photo_library" className="text-[1em] text-success" />,
    pinIcon: 'photo_library',
    label: 'creator.importImages',
    description: 'creator.tooltips.importImages',
    group: 'import',
    action: () => openDialog('creator', { uploadMode: 'images' }),
  },
  {
    id: 'import_veld',
    icon: <Icon name="upload" className="text-[1em] text-primary" />,
    pinIcon: 'upload',
    label: 'creator.importVeld',
    description: 'creator.tooltips.import',
    group: 'import',
    action: () => openDialog('creator', { uploadMode: 'veld' }),
  },
];

/** Such as "Ctrl + 1". */
export function shortcutLabel(key: string): string {
  return `${isMac() ? '⌘' : 'Ctrl'} + ${key}`;
}
