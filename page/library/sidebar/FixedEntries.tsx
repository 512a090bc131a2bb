/*
 * Draws the library's fixed entries, each of which applies its filter when clicked and shows a
 * number. The numbers for all guides, favourites and trash come from running matchesFilter over
 * the hub's guides, so they follow the same rule as the filters themselves. A guide dropped on the
 * favourites or the trash is passed on by its id to the guide operations.
 */
import { allGuidesColor } from '#page/guides/MoveSubMenu';
import { handleToggleFavorite } from '#page/guides/operations/guide';
import { handleTrashGuides, pulseTrash } from '#page/guides/operations/trash';
import { allGuidesFilter, type LibraryFilter } from '#page/hub/state';
import { useHub } from '#page/hub/store';
import { FolderFilledIcon, StarFilledIcon, TrashFilledIcon } from '#page/ui/pictures';
import { useTranslation } from '#page/ui/text/translation';
import { CloudEntry } from '../drive/CloudEntry';
import { matchesFilter } from '../filtering';
import { NavEntry } from './NavEntry';

/**
 * NavEntry compares both type and id with the active filter, so the id has to be null here for the
 * entry to show as active.
 */
const favoritesFilter: LibraryFilter = { type: 'favorites', id: null };
const trashFilter: LibraryFilter = { type: 'trash', id: null };

/** The entries above the folders, in the sidebar and in the drop-down that stands in for it. */
export function FixedEntries({
  showsEmptyTrashCount,
}: {
  /**
   * Shows a 0 for an empty trash, where otherwise no number appears.
   */
  readonly showsEmptyTrashCount?: boolean;
}) {
  const { t } = useTranslation();
  const guides = useHub((hub) => hub.guides);
  // While set, the icon bounces, and NavEntry turns isPulsing into isReceiving, so the trash is
  // drawn open although nothing is dragged over it.
  const isTrashPulsing = useHub((hub) => hub.triggerTrashAnimation);
  const count = (filter: LibraryFilter) =>
    guides.filter((guide) => matchesFilter(guide, filter)).length;
  const trashCount = count(trashFilter);

  // The pulse is triggered first and the trashing is not awaited, so the feedback does not wait
  // for the operation to finish.
  function dropOnTrash(id: string) {
    pulseTrash();
    void handleTrashGuides([id]);
  }
  return (
    <div className="grid grid-cols-1 gap-1">
      <NavEntry
        filter={allGuidesFilter}
        label={t('library.folders.all')}
        count={count(allGuidesFilter)}
        icon={({ isActive }) => (
          <FolderFilledIcon isActive={isActive} customColor={allGuidesColor} />
        )}
      />
      <NavEntry
        filter={favoritesFilter}
        label={t('library.folders.favorites')}
        count={count(favoritesFilter)}
        icon={({ isActive }) => <StarFilledIcon isActive={isActive} />}
        onDropGuide={(id) => void handleToggleFavorite(id)}
      />
      <CloudEntry />
      <NavEntry
        filter={trashFilter}
        label={t('library.trash')}
        count={trashCount || showsEmptyTrashCount ? trashCount : undefined}
        icon={({ isActive, isReceiving }) => (
          <TrashFilledIcon
            isActive={isActive}
            isOpen={isReceiving}
            className={isTrashPulsing ? 'animate-bounce' : ''}
          />
        )}
        onDropGuide={dropOnTrash}
        dropClassName="bg-ink/15 ring-muted"
        activeClassName="bg-muted text-surface *:text-surface"
        isPulsing={isTrashPulsing}
      />
    </div>
  );
}
