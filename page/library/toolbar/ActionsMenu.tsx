import { Button } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { Menu, MenuItem } from '#page/ui/overlays/Menu';
import { useTranslation } from '#page/ui/text/translation';
import { MoveSubMenu } from '#page/guides/MoveSubMenu';
import {
  deleteSelectionPermanently,
  moveSelection,
  restoreSelection,
  trashSelection,
} from '../selection';

interface ActionsMenuProps {
  readonly count: number;
  readonly isTrash: boolean;
}

/** Acts on the selected guides. */
export function ActionsMenu({ count, isTrash }: ActionsMenuProps) {
  const { t } = useTranslation();
  const label = t('library.actions.button', count);
  return (
    <Menu
      button={(props) => (
        <Button {...props} small aria-label={label} className="ml-1 flex-none px-2">
          <span className="badge bg-primary text-on-primary">{count}</span>
          {/* The badge shows the count. */}
          {label.replace(/\s*\(\d+\)\s*/, '')}
          <Icon name="expand_more" />
        </Button>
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
