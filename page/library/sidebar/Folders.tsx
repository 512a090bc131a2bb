/*
 * Provides the two halves of the folder section: a header with the sort and new buttons, and the
 * list of folders. They pass nothing to each other: the header toggles folderSortDirection in the
 * library's store, and the list reads it there and sorts again. The sidebar and the drop-down both
 * use them and supply their own wording.
 */
import { type ReactNode, use, useMemo } from 'react';
import { handleMoveGuideToFolder } from '#page/guides/operations/guide';
import { openDialog } from '#page/hub/dialogs';
import { useHub } from '#page/hub/store';
import { Button, IconButton } from '#page/ui/controls/Button';
import { FolderFilledIcon } from '#page/ui/pictures';
import { useTranslation } from '#page/ui/text/translation';
import { countByFolder, sortFolders } from '../filtering';
import { toggleFolderSortDirection, useLibrary } from '../state';
import { CloseNavigation, NavEntry } from './NavEntry';

interface FoldersHeaderProps {
  readonly sortTitle: string;
  readonly newTitle: string;
  /**
   * The sidebar uses this to hide the new button until the pointer is over the sidebar or the
   * button has the focus.
   */
  readonly newClassName?: string;
  /** The caption. */
  readonly children: ReactNode;
}

export function FoldersHeader({
  sortTitle,
  newTitle,
  newClassName = '',
  children,
}: FoldersHeaderProps) {
  const { t } = useTranslation();
  // Closes the drop-down when the header is inside it. In the sidebar no provider is set, and the
  // context's default does nothing.
  const closeNavigation = use(CloseNavigation);
  const direction = useLibrary((state) => state.folderSortDirection);

  function createFolder() {
    closeNavigation();
    openDialog('createFolder', {});
  }
  return (
    <div className="group flex items-center pb-1">
      {children}
      <IconButton
        small
        icon={direction === 'asc' ? 'arrow_upward' : 'arrow_downward'}
        title={sortTitle}
        className="opacity-0 group-hover:opacity-100 focus-visible:opacity-100"
        onClick={toggleFolderSortDirection}
      />
      <Button
        small
        kind="quiet"
        icon="add"
        title={newTitle}
        aria-label={t('library.folders.new')}
        className={`ml-auto px-2 text-primary -outline-offset-2 ${newClassName}`}
        onClick={createFolder}
      >
        {t('common.new')}
      </Button>
    </div>
  );
}

export function FolderEntries({ emptyText }: { readonly emptyText: string }) {
  const { t } = useTranslation();
  const guides = useHub((hub) => hub.guides);
  const folders = useHub((hub) => hub.folders);
  const direction = useLibrary((state) => state.folderSortDirection);
  // Sorting and counting are cached apart: a changed guide does not sort the folders again, and a
  // new direction does not count the guides again. sortFolders returns a copy, so the hub's array
  // keeps its order.
  const sorted = useMemo(() => sortFolders(folders, direction), [folders, direction]);
  const counts = useMemo(() => countByFolder(guides), [guides]);

  // Depends on the folders alone. A folder without guides keeps its entry and shows 0, because
  // countByFolder has no key for it.
  if (!sorted.length) return <p className="px-3 py-2 text-sm text-muted">{emptyText}</p>;
  return (
    <div className="grid grid-cols-1 gap-1">
      {sorted.map((folder) => (
        <NavEntry
          key={folder.id}
          filter={{ type: 'folder', id: folder.id }}
          label={folder.name}
          count={counts.get(folder.id) ?? 0}
          icon={({ isActive, isReceiving }) => (
            <FolderFilledIcon
              isActive={isActive}
              customColor={folder.color}
              className={isReceiving ? 'animate-bounce' : ''}
            />
          )}
          onDropGuide={(id) => void handleMoveGuideToFolder(id, folder.id)}
          action={{
            icon: 'edit',
            title: t('common.edit'),
            // Needs no call to closeNavigation, since NavEntry makes it before it runs an action.
            run: () => openDialog('editFolder', { folder }),
          }}
        />
      ))}
    </div>
  );
}
