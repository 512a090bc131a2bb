/*
 * Lists the actions on the guide that is open in the editor. Plain rows hand the guide or its id
 * to a handler or a dialog, while moving needs a submenu and is therefore a component row.
 */
import { MoveSubMenu } from '#page/guides/MoveSubMenu';
import {
  handleDuplicateAndOpenGuide,
  handleMoveGuideToFolder,
  handleToggleFavorite,
} from '#page/guides/operations/guide';
import { handleDeleteGuideFromEditor } from '#page/guides/operations/trash';
import { openDialog } from '#page/hub/dialogs';
import { StarFilledIcon } from '#page/ui/pictures';
import type { GuideTarget, Row } from './command';

/** The toolbar's menu of actions on the whole guide. */
export const guideMenu: readonly Row<GuideTarget>[] = [
  {
    label: 'library.actions.rename',
    icon: 'edit',
    run: ({ guide }) => openDialog('renameGuide', { guide }),
  },
  {
    // The label names what the click will do and the icon shows the present state, so a favorite
    // has a filled star beside the offer to remove it.
    label: ({ guide }) =>
      guide.isFavorite ? 'library.actions.removeFromFavorites' : 'library.actions.addToFavorites',
    icon: ({ guide }) => (guide.isFavorite ? <StarFilledIcon /> : 'star_border'),
    run: ({ guide }) => handleToggleFavorite(guide.id),
  },
  {
    label: 'library.actions.duplicate',
    icon: 'content_copy',
    run: ({ guide }) => handleDuplicateAndOpenGuide(guide),
  },
  { Component: MoveGuideMenu },
  'separator',
  {
    label: 'common.delete',
    icon: 'delete',
    danger: true,
    run: ({ guide }) => handleDeleteGuideFromEditor(guide),
  },
];

/**
 * The submenu reports only the chosen folder, so the guide's id is added here.
 */
function MoveGuideMenu({ guide }: GuideTarget) {
  return <MoveSubMenu onMove={(folderId) => void handleMoveGuideToFolder(guide.id, folderId)} />;
}
