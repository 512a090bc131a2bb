/*
 * Draws the row of controls above the library list and wires them to shared state. The hub
 * supplies the active filter and the guides, the user settings supply the sidebar and the view
 * mode, and the view options supply the pin. Clicks go out through functions such as
 * `updateUserSettings`, `showFilter` and `toggleViewOption`, and the new look comes back through
 * the hooks, since the component keeps no state of its own.
 */
import { handleEmptyTrash } from '#page/guides/operations/trash';
import { allGuidesFilter } from '#page/hub/state';
import { useHub } from '#page/hub/store';
import { useSession } from '#page/session/session';
import { updateUserSettings } from '#page/session/settings';
import { Button, IconButton } from '#page/ui/controls/Button';
import { Segment } from '#page/ui/controls/choices';
import { useTranslation } from '#page/ui/text/translation';
import { useSelectionCount } from '../selection';
import { showFilter } from '../state';
import { toggleViewOption, useViewOptions } from '../view-options';
import { ActionsMenu } from './ActionsMenu';
import { FilterMenu, OptionsMenu, SortControls } from './menus';
import { NavigationDropdown } from './NavigationDropdown';

export function Toolbar({ title }: { readonly title: string }) {
  const { t } = useTranslation();
  // A folder or tag filter adds a close button beside the title, which goes back to
  // `allGuidesFilter`. For the filters of `FilterMenu`, that menu has its own entry to clear them.
  const filterType = useHub((hub) => hub.libraryActiveFilter.type);
  // Selects the answer and not the guides, so a changed list that still has a deleted guide gives
  // the same value. An empty list gives false.
  const hasTrash = useHub((hub) => hub.guides.some((guide) => guide.deletedAt));
  // Without the sidebar, `NavigationDropdown` takes the place of the heading, so the title shows
  // either way.
  const isSidebarVisible = useSession(({ userSettings }) => userSettings.isSidebarVisible);
  const viewMode = useSession(({ userSettings }) => userSettings.libraryViewMode);
  const isPinned = useViewOptions((options) => options.isHeaderSticky);
  const selectionCount = useSelectionCount();
  // The button to empty the trash needs this and a deleted guide. While guides are selected it
  // turns invisible but stays in the layout, so its neighbours keep their places.
  const isTrash = filterType === 'trash';
  return (
    <div
      className={`@container toolbar mb-4 flex-wrap ${isPinned ? 'sticky top-3 z-header' : 'shadow-none'}`}
    >
      <IconButton
        small
        lang="es"
        icon="vertical_split"
        title={isSidebarVisible ? 'Ocultar barra lateral' : 'Mostrar barra lateral'}
        aria-pressed={!isSidebarVisible}
        onClick={() => void updateUserSettings({ isSidebarVisible: !isSidebarVisible })}
      />
      <Segment
        label={`${t('library.view.list')} / ${t('library.view.card')}`}
        choices={[
          { value: 'list', label: t('library.view.list'), icon: 'view_list' },
          { value: 'card', label: t('library.view.card'), icon: 'grid_view' },
        ]}
        value={viewMode}
        onChange={(libraryViewMode) => void updateUserSettings({ libraryViewMode })}
      />
      <div className="flex min-w-20 flex-1 @max-lg:min-w-12 items-center">
        {isSidebarVisible ? (
          <h1 dir="auto" className="truncate pr-1 pl-3 text-lg font-semibold">
            {title}
          </h1>
        ) : (
          <NavigationDropdown title={title} />
        )}
        {(filterType === 'folder' || filterType === 'tag') && (
          <IconButton
            small
            icon="close"
            title={t('common.close')}
            onClick={() => showFilter(allGuidesFilter)}
          />
        )}
      </div>
      {/* It takes its room from the heading, so that nothing else moves. */}
      {selectionCount > 0 && <ActionsMenu count={selectionCount} isTrash={isTrash} />}
      <FilterMenu />
      <hr className="@max-lg:hidden" />
      <SortControls />
      <hr className="@max-lg:hidden" />
      {isTrash && hasTrash && (
        <Button
          small
          kind="quiet"
          icon="delete"
          className={`text-danger ${selectionCount ? 'invisible' : ''}`}
          title={t('library.emptyTrash')}
          onClick={() => void handleEmptyTrash()}
        >
          {/* In a narrow toolbar the label leaves its room to the heading. */}
          <span className="@max-3xl:sr-only">{t('library.emptyTrash')}</span>
        </Button>
      )}
      <OptionsMenu />
      <IconButton
        small
        icon="push_pin"
        title={t(isPinned ? 'library.unpinHeader' : 'library.pinHeader')}
        aria-pressed={isPinned}
        className={isPinned ? '*:rotate-45' : ''}
        onClick={() => toggleViewOption('isHeaderSticky')}
      />
    </div>
  );
}
