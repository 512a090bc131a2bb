/** What the last card invites the user to try next. */
import type { ReactNode } from 'react';
import type { TextKey } from '#locales/translate';
import { stepPicture } from '#model/guide/guide';
import { handleEditFrame } from '#page/editor/image-editing/edit-frame';
import { handleExport } from '#page/export/dispatch';
import { openAssistant } from '#page/hub/assistant';
import { openDialog } from '#page/hub/dialogs';
import { currentHub } from '#page/hub/store';
import { Icon } from '#page/ui/Icon';
import { YoutubeIcon } from '#page/ui/pictures';

/**
 * `label` is a text key, not text: `contentOf` translates it while rendering. An entry may leave
 * out `open`, as the one for translation does; clicking it then has no effect beyond ending the
 * tutorial.
 */
interface Feature {
  readonly label: TextKey;
  readonly icon: ReactNode;
  /** Runs after the tutorial has ended. */
  open?(): void;
}

/**
 * The order here is the order in the card's grid, which fills two columns row by row. The
 * translated labels serve as React keys there, so they must differ from one another.
 */
export const features: readonly Feature[] = [
  {
    label: 'tutorial.features.videoSlides',
    icon: <Icon name="movie" />,
    // `void` drops the result, so nothing here waits for the export.
    open: () => void handleExport('video'),
  },
  { label: 'tutorial.features.editCaptures', icon: <Icon name="edit" />, open: editFirstPicture },
  { label: 'tutorial.features.translate', icon: <Icon name="translate" /> },
  {
    label: 'tutorial.features.templates',
    icon: <Icon name="palette" />,
    open: () => openDialog('settings', {}),
  },
  {
    label: 'tutorial.features.aiAssistant',
    icon: <Icon name="smart_toy" />,
    open: () => openAssistant(),
  },
  {
    label: 'tutorial.features.importUrl',
    icon: <Icon name="language" />,
    open: () => openDialog('importUrl', {}),
  },
  {
    label: 'tutorial.features.importImages',
    icon: <Icon name="photo_library" />,
    // Images and YouTube share the `creator` dialog; `uploadMode` selects between them.
    open: () => openDialog('creator', { uploadMode: 'images' }),
  },
  {
    label: 'tutorial.features.importYoutube',
    icon: <YoutubeIcon className="text-muted" />,
    open: () => openDialog('creator', { uploadMode: 'youtube' }),
  },
  {
    label: 'tutorial.features.askAI',
    icon: <Icon name="smart_toy" />,
    open: () => openDialog('askAi', {}),
  },
];

/**
 * Reads the hub at the click, not when the table is built. It takes the first step that has a
 * picture: if step 1 has none and steps 2 and 3 do, step 2 opens. Without an open guide, or
 * without any picture in it, nothing happens.
 */
function editFirstPicture(): void {
  const guide = currentHub().currentGuide;
  const step = guide?.steps.find((candidate) => stepPicture(guide, candidate));
  if (step) handleEditFrame(step.id);
}
