/*
 * Shows a button with the number of selected guides and a menu that offers restoring or permanent
 * deletion in the trash, and moving or trashing elsewhere. The items pass no guide ids: the
 * selection functions read them from the store at the moment of the click, so the count serves
 * only for display.
 */
import { MoveSubMenu } from '#page/guides/MoveSubMenu';
import { SelectionButton } from '#page/ui/controls/SelectionButton';
import { Menu, MenuItem } from '#page/ui/overlays/Menu';
import { useTranslation } from '#page/ui/text/translation';
import {
  deleteSelectionPermanently,
  moveSelection,
  restoreSelection,
  trashSelection,
} from '../selection';

interface ActionsMenuProps {
  readonly count: number;
  /**
   * Should agree with the active filter, by which the selection functions leave out guides that
   * are not deleted while the trash is shown.
   */
  readonly isTrash: boolean;
}

/** Acts on the selected guides. */
export function ActionsMenu({ count, isTrash }: ActionsMenuProps) {
  const { t } = useTranslation();
  const label = t('library.actions.button', count);
  return (
    <Menu
      button={(props) => (
        <SelectionButton {...props} label={label} count={count} className="ml-1 flex-none px-2" />
      )}
    >
      {isTrash ? (
        <>
          <MenuItem icon="arrow_upward" onSelect={() => void restoreSelection()}>
            {t('library.restoreGuide')}
          </MenuItem>
          <hr />
          <MenuItem danger icon="delete" onSelect={() => void deleteSelectionPermanently()}>
            {t('library.deletePermanently')}
          </MenuItem>
        </>
      ) : (
        <>
          <MoveSubMenu onMove={(folderId) => void moveSelection(folderId)} />
          <hr />
          <MenuItem danger icon="delete" onSelect={() => void trashSelection()}>
            {t('common.delete')}
          </MenuItem>
        </>
      )}
    </Menu>
  );
}
