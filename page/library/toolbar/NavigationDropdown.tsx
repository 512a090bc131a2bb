/*
 * Offers the sidebar's fixed entries and folders in a popup below a button that shows the title.
 * The popup's close function travels through the CloseNavigation context, so choosing an entry or
 * creating a folder closes it first, with no callback passed down through the props.
 */
import { Button } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { Popup, usePopup } from '#page/ui/overlays/Popup';
import { useTranslation } from '#page/ui/text/translation';
import { FixedEntries } from '../sidebar/FixedEntries';
import { FolderEntries, FoldersHeader } from '../sidebar/Folders';
import { CloseNavigation } from '../sidebar/NavEntry';

/** Stands in for the sidebar while that is hidden. */
export function NavigationDropdown({ title }: { readonly title: string }) {
  const { t } = useTranslation();
  // The entries are mounted only while the popup is open, so a closed one filters and counts no
  // guides. Changing the folder order leaves it open, as the sort button does not call close.
  const popup = usePopup();
  return (
    <>
      <Button {...popup.button} small kind="quiet" className="min-w-0 shrink text-lg">
        <span dir="auto" className="truncate">
          {title}
        </span>
        <Icon
          name="expand_more"
          className={`transition-transform ${popup.open ? 'rotate-180' : ''}`}
        />
      </Button>
      {popup.open && (
        <Popup {...popup.panel} aria-label={title} className="menu w-72">
          <CloseNavigation value={popup.close}>
            <FixedEntries showsEmptyTrashCount />
            <hr />
            <FoldersHeader sortTitle={t('library.sort.title')} newTitle={t('library.folders.new')}>
              <span className="pr-1 pl-3 text-sm font-semibold text-muted">
                {t('library.folders.title')}
              </span>
            </FoldersHeader>
            <FolderEntries emptyText={t('library.folders.empty')} />
          </CloseNavigation>
        </Popup>
      )}
    </>
  );
}
