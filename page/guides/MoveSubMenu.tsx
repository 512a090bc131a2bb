import { useHub } from '#page/hub/store';
import { MenuItem, SubMenu } from '#page/ui/overlays/Menu';
import { FolderFilledIcon } from '#page/ui/pictures';
import { useTranslation } from '#page/ui/text/translation';

export const allGuidesColor = '#1a73e8';

/** "Move to...", with every folder. Null stands for no folder. */
export function MoveSubMenu({ onMove }: { onMove(folderId: string | null): void }) {
  const { t } = useTranslation();
  const folders = useHub((hub) => hub.folders);
  const root = { id: null, name: t('library.actions.root'), color: allGuidesColor };
  return (
    <SubMenu icon="drive_file_move" label={t('library.actions.move')}>
      <p className="px-3 py-1 text-xs font-semibold text-muted">{t('library.actions.moveTo')}</p>
      {[root, ...folders].map(({ id, name, color }) => (
        <MenuItem
          key={id ?? ''}
          icon={<FolderFilledIcon customColor={color} />}
          onSelect={() => onMove(id)}
        >
          <span dir="auto" className="block max-w-64 truncate">
            {name}
          </span>
        </MenuItem>
      ))}
    </SubMenu>
  );
}
