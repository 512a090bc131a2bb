/*
 * Splits the listed sources into screens and windows by the prefix of their ids and draws each
 * group as a section of tiles. The search text belongs to the parent and narrows only the windows.
 * One value names the collapsed section, so at most one can be closed at a time; it is held in
 * state and mirrored in storage. A click on a tile hands the whole source to `onSelect`.
 */
import { useState } from 'react';
import type { ScreenSource } from '#model/capture/records';
import { Button } from '#page/ui/controls/Button';
import { SearchInput } from '#page/ui/controls/Field';
import { Icon } from '#page/ui/Icon';
import { message } from '#page/ui/text/message';
import { MessageText } from '#page/ui/text/MessageText';
import { useTranslation } from '#page/ui/text/translation';
import { tutorialTargets } from '#page/ui/tutorial-targets';
import { storedCollapsedSection, type Section } from './preferences';
import { searchWindows } from './sources';

interface SourceSectionsProps {
  readonly sources: readonly ScreenSource[];
  /** Filters the windows. */
  readonly query: string;
  readonly showsHints: boolean;
  /**
   * Only picks the hint above the screens; it does not change which sources are listed.
   */
  readonly captureActiveWindow: boolean;
  onQueryChange(query: string): void;
  onSelect(source: ScreenSource): void;
}

/** The screens and the windows. One of the two sections can be collapsed. */
export function SourceSections(props: SourceSectionsProps) {
  const { sources, query, showsHints, captureActiveWindow, onQueryChange, onSelect } = props;
  const { t } = useTranslation();
  const [collapsed, setCollapsed] = useState(() => storedCollapsedSection.get());
  // An id such as `screen:1:0` belongs here and `window:2:0` to the windows below. A source with
  // neither prefix appears in no section.
  const screens = sources.filter(({ id }) => id.startsWith('screen:'));
  const windows = searchWindows(
    sources.filter(({ id }) => id.startsWith('window:')),
    query,
  );
  const screensHint = captureActiveWindow
    ? 'screenPicker.screensHelperActiveWindow'
    : 'screenPicker.screensHelper';

  // Closing one section opens the other, because a single value is replaced. With `windows`
  // collapsed, toggling `screens` stores `screens` and the windows reappear; toggling `screens`
  // again leaves both open.
  function toggle(section: Section) {
    const next = collapsed === section ? '' : section;
    setCollapsed(next);
    // With both open the entry is removed, so storage holds nothing but a section name and the
    // next read falls back to the default.
    if (next) storedCollapsedSection.set(next);
    else storedCollapsedSection.remove();
  }
  // The section name is also part of the text key, so a renamed section needs a matching text, and
  // values already stored would no longer fit.
  function renderHeading(section: Section) {
    const isOpen = collapsed !== section;
    return (
      <h3 className="-ml-4">
        <Button
          kind="quiet"
          aria-expanded={isOpen}
          className="bg-transparent text-lg"
          onClick={() => toggle(section)}
        >
          {t(`screenPicker.${section}`)}
          <Icon name={isOpen ? 'expand_less' : 'expand_more'} className="text-muted" />
        </Button>
      </h3>
    );
  }
  // Collapsing the windows takes the search field away but keeps the query, which applies again
  // when the section reopens. An empty list is explained by the query: with one, nothing matched;
  // without one, there are no windows.
  return (
    <>
      <section className="grid gap-2">
        {renderHeading('screens')}
        {collapsed !== 'screens' && (
          <>
            {showsHints && (
              <p className="text-sm text-muted">
                <MessageText message={message(t, screensHint)} />
              </p>
            )}
            <Tiles id={tutorialTargets.screenList} sources={screens} onSelect={onSelect} />
          </>
        )}
      </section>
      <section className="grid gap-2">
        <div className="flex items-center justify-between gap-4">
          {renderHeading('windows')}
          {collapsed !== 'windows' && (
            <SearchInput
              placeholder={t('screenPicker.searchPlaceholder')}
              className="w-64"
              value={query}
              onChange={onQueryChange}
            />
          )}
        </div>
        {collapsed !== 'windows' && (
          <>
            {showsHints && <p className="text-sm text-muted">{t('screenPicker.windowsHelper')}</p>}
            {windows.length > 0 ? (
              <Tiles sources={windows} onSelect={onSelect} />
            ) : (
              <p className="empty mt-2">
                {t(query ? 'screenPicker.noWindowsFound' : 'screenPicker.noWindowsAvailable')}
              </p>
            )}
          </>
        )}
      </section>
    </>
  );
}

interface TilesProps extends Pick<SourceSectionsProps, 'sources' | 'onSelect'> {
  /**
   * Given only for the screens, as the target of a tutorial. An id must be unique in the page, so
   * the list of windows goes without.
   */
  readonly id?: string;
}

/**
 * A source without a thumbnail gets a placeholder of the same aspect ratio, which keeps the tiles
 * aligned. The image has an empty `alt` because the name stands in the same button.
 */
function Tiles({ id, sources, onSelect }: TilesProps) {
  const { t } = useTranslation();
  return (
    <ul id={id} className="mt-2 grid grid-cols-3 gap-4 @min-[760px]:grid-cols-4">
      {sources.map((source) => (
        <li key={source.id}>
          <button
            type="button"
            className="card block w-full p-2"
            title={source.name}
            data-source={source.id}
            onClick={() => onSelect(source)}
          >
            {source.thumbnail ? (
              <img
                src={source.thumbnail}
                alt=""
                className="aspect-video w-full rounded-sm bg-subtle object-contain"
              />
            ) : (
              <span className="grid aspect-video content-center justify-items-center gap-1 rounded-sm bg-subtle text-xs text-muted">
                <Icon name="image_not_supported" />
                {t('recorder.noPreviewAvailable')}
              </span>
            )}
            <span className="mt-2 block truncate text-sm">{source.name}</span>
          </button>
        </li>
      ))}
    </ul>
  );
}
