/** The toolbar's menus for filter, order and view options. */
import { allGuidesFilter } from '#page/hub/state';
import { useHub } from '#page/hub/store';
import { useSession } from '#page/session/session';
import { updateUserSettings } from '#page/session/settings';
import { Button, IconButton } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { Menu, MenuItem } from '#page/ui/overlays/Menu';
import { useTranslation } from '#page/ui/text/translation';
import { oppositeOf } from '../filtering';
import { showFilter } from '../state';
import { toggleViewOption, useViewOptions } from '../view-options';

/**
 * `as const` keeps each `type` and `label` a literal, which lets them serve as filter types and
 * translation keys. None of these filters points at a particular folder or tag, so `FilterMenu`
 * passes `id: null` with them.
 */
const filters = [
  { type: 'published_kb', label: 'library.filter.publishedToKB' },
  { type: 'uploaded_cloud', label: 'library.filter.uploadedToCloud' },
  { type: 'no_folder', label: 'library.filter.noFolder' },
] as const;

/**
 * The menu lists the keys in this order. Each one is stored as `librarySortBy` and also completes
 * a translation key: `title` is labelled by `library.sortBy.title`.
 */
const sortKeys = ['dateModified', 'date', 'title', 'steps'] as const;

/**
 * Each name is both a key of the view options and the end of a translation key, so a new one needs
 * both. `isHeaderSticky` is left out because the toolbar's pin button toggles it.
 */
const viewOptions = ['showThumbnails', 'showDescription', 'showTags', 'showDetails'] as const;

export function FilterMenu() {
  const { t } = useTranslation();
  const activeType = useHub((hub) => hub.libraryActiveFilter.type);
  // Pressed only for the three filters of this menu: `no_folder` gives true, while `folder`, `tag`
  // or `trash` gives false although the list is filtered then too.
  const isFiltering = filters.some(({ type }) => type === activeType);
  return (
    <Menu
      end
      button={(props) => (
        <IconButton
          {...props}
          small
          icon="filter_list"
          title={t('library.filter.title')}
          aria-pressed={isFiltering}
        />
      )}
    >
      {filters.map(({ type, label }) => (
        <Choice
          key={type}
          label={t(label)}
          isChosen={type === activeType}
          onSelect={() => showFilter({ type, id: null })}
        />
      ))}
      <hr />
      <MenuItem onSelect={() => showFilter(allGuidesFilter)}>{t('library.filter.clear')}</MenuItem>
    </Menu>
  );
}

/**
 * Key and direction are separate settings, and each control writes only its own. Choosing `title`
 * while the order is `asc` therefore keeps `asc`.
 */
export function SortControls() {
  const { t } = useTranslation();
  const sortBy = useSession(({ userSettings }) => userSettings.librarySortBy);
  const direction = useSession(({ userSettings }) => userSettings.librarySortDirection);
  // A stored key that is not in `sortKeys` gets no label, so no translation is looked up for it.
  // The button then shows its icons alone and no entry of the menu is marked.
  const label = sortKeys.includes(sortBy) ? t(`library.sortBy.${sortBy}`) : undefined;
  return (
    <>
      <IconButton
        small
        icon={direction === 'asc' ? 'arrow_upward' : 'arrow_downward'}
        title="Change sort direction"
        onClick={() => void updateUserSettings({ librarySortDirection: oppositeOf(direction) })}
      />
      <Menu
        end
        button={(props) => (
          <Button
            {...props}
            small
            kind="quiet"
            title={label}
            className="min-w-0 shrink @max-lg:px-1"
          >
            <Icon name="sort" className="hidden @max-lg:block" />
            <span className="truncate @max-lg:sr-only">{label}</span>
            <Icon name="expand_more" />
          </Button>
        )}
      >
        {sortKeys.map((key) => (
          <Choice
            key={key}
            label={t(`library.sortBy.${key}`)}
            isChosen={key === sortBy}
            onSelect={() => void updateUserSettings({ librarySortBy: key })}
          />
        ))}
      </Menu>
    </>
  );
}

/**
 * Reads the whole record of options, since each entry needs its own value, and so renders again
 * when the pin changes too. `keepOpen` lets several boxes be ticked in one visit.
 */
export function OptionsMenu() {
  const { t } = useTranslation();
  const options = useViewOptions();
  return (
    <Menu
      end
      button={(props) => (
        <IconButton {...props} small icon="more_vert" title={t('common.options')} />
      )}
    >
      {viewOptions.map((option) => (
        <MenuItem
          key={option}
          keepOpen
          checked={options[option]}
          icon={options[option] ? 'check_box' : 'check_box_outline_blank'}
          onSelect={() => toggleViewOption(option)}
        >
          {t(`library.${option}`)}
        </MenuItem>
      ))}
    </Menu>
  );
}

/**
 * The parent decides which choice is current; the entry itself remembers nothing.
 */
interface ChoiceProps {
  readonly label: string;
  readonly isChosen: boolean;
  onSelect(): void;
}

/**
 * An entry of a menu in which one value replaces another, used for filters and sort keys. Unlike
 * the entries of `OptionsMenu` it does not ask to keep the menu open. The dot marks the current
 * choice by sight, and `checked` passes the same fact to `MenuItem`.
 */
function Choice({ label, isChosen, onSelect }: ChoiceProps) {
  return (
    <MenuItem checked={isChosen} onSelect={onSelect}>
      {label}
      {isChosen && (
        <i className="ml-2 inline-block size-1.5 rounded-full bg-current align-middle" />
      )}
    </MenuItem>
  );
}
