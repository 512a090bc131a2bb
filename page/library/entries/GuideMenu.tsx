/*
 * Builds the menu of one guide from two constant tables, one for guides in use and one for guides
 * in the trash. The deletion mark of the guide picks the table. Each row is either a command,
 * which becomes a menu item that passes the guide to its action, or a component, which renders
 * itself. To add an entry, add a row to a table; the rendering stays as it is.
 */
import type { ComponentType } from 'react';
import type { TextKey } from '#locales/translate';
import type { GuideListItem } from '#model/guide/library/list-item';
import { MoveSubMenu } from '#page/guides/MoveSubMenu';
import { handleMoveGuideToFolder, handleToggleFavorite } from '#page/guides/operations/guide';
import {
  handleDeleteGuidesPermanently,
  handleRestoreGuides,
  handleTrashGuides,
} from '#page/guides/operations/trash';
import { openDialog } from '#page/hub/dialogs';
import { handleRemoveFromKB } from '#page/knowledge/remove';
import { IconButton } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { Menu, MenuItem } from '#page/ui/overlays/Menu';
import { StarFilledIcon } from '#page/ui/pictures';
import { useTranslation } from '#page/ui/text/translation';
import { CloudSubMenu } from '../drive/CloudSubMenu';
import { duplicateAndReveal } from '../state';

interface GuideProps {
  readonly guide: GuideListItem;
}

/**
 * Icon and danger take their types from the props of MenuItem, so the table cannot offer what the
 * item does not accept.
 */
interface Command extends Pick<Parameters<typeof MenuItem>[0], 'icon' | 'danger'> {
  readonly label: TextKey;
  /** By default it always shows. */
  isShown?(guide: GuideListItem): boolean;
  /**
   * Whatever it returns is ignored, promises included, so an action has to report its own
   * failures.
   */
  run(guide: GuideListItem): unknown;
}

/** A submenu or a separator is a component. */
type MenuRow = Command | ComponentType<GuideProps>;

/**
 * The order here is the order on screen.
 */
const guideRows: readonly MenuRow[] = [
  {
    label: 'library.actions.rename',
    icon: 'edit',
    run: (guide) => openDialog('renameGuide', { guide }),
  },
  {
    label: 'library.actions.addToFavorites',
    icon: 'star_border',
    // The opposite of the test in the next row, so exactly one of the two favorite commands shows.
    // Both call the same toggle.
    isShown: ({ isFavorite }) => !isFavorite,
    run: ({ id }) => handleToggleFavorite(id),
  },
  {
    label: 'library.actions.removeFromFavorites',
    icon: <StarFilledIcon />,
    isShown: ({ isFavorite }) => !!isFavorite,
    run: ({ id }) => handleToggleFavorite(id),
  },
  {
    label: 'library.actions.duplicate',
    icon: 'content_copy',
    run: ({ id }) => duplicateAndReveal(id),
  },
  ({ guide }) => <MoveSubMenu onMove={(to) => void handleMoveGuideToFolder(guide.id, to)} />,
  CloudSubMenu,
  () => <hr />,
  {
    label: 'library.actions.removeFromKB',
    icon: <Icon name="cloud" className="text-warning" />,
    // The flag may be undefined, and the double negation turns that into false, the one value that
    // hides a row.
    isShown: ({ isPublishedToKB }) => !!isPublishedToKB,
    run: ({ id }) => handleRemoveFromKB(id),
  },
  {
    label: 'common.delete',
    icon: 'delete',
    danger: true,
    run: ({ id }) => handleTrashGuides([id]),
  },
];

/**
 * Replaces the other table as a whole, so a guide in the trash cannot be renamed, moved or synced
 * from here.
 */
const trashRows: readonly MenuRow[] = [
  {
    label: 'library.restoreGuide',
    icon: <Icon name="arrow_upward" className="text-success" />,
    run: ({ id }) => handleRestoreGuides([id]),
  },
  {
    label: 'library.deletePermanently',
    icon: 'delete',
    danger: true,
    run: ({ id }) => handleDeleteGuidesPermanently([id]),
  },
];

export function GuideMenu({ guide }: GuideProps) {
  const { t } = useTranslation();
  const title = guide.deletedAt ? 'Menu' : t('library.actions.title');
  return (
    <Menu end button={(props) => <IconButton {...props} small icon="more_vert" title={title} />}>
      <Rows guide={guide} />
    </Menu>
  );
}

/** A component of its own, so that a closed menu costs nothing. */
function Rows({ guide }: GuideProps) {
  const { t } = useTranslation();
  // The index is a fit key, since the tables are constant and a hidden row leaves null in its
  // place, so the others keep their positions.
  return (guide.deletedAt ? trashRows : guideRows).map((Row, index) => {
    // Tells components from commands by their being functions. A component wrapped in memo is an
    // object and would be taken for a command.
    if (typeof Row === 'function') return <Row key={index} guide={guide} />;
    // Compares with false on purpose of the default: a row without isShown gives undefined here
    // and stays visible.
    if (Row.isShown?.(guide) === false) return null;
    return (
      <MenuItem key={index} icon={Row.icon} danger={Row.danger} onSelect={() => Row.run(guide)}>
        {t(Row.label)}
      </MenuItem>
    );
  });
}
