/*
 * Connects the search field to a query that is shared with the library, and finds the matching
 * guides for it. Typing, the arrow keys and Enter work on one results array and one highlighted
 * index, whether or not a dropdown shows them. The field keeps the focus throughout, and the
 * dropdown is told which row to mark. A press outside, Tab or a second Escape ends the active
 * state, which closes the dropdown.
 */
import { useEffect, useMemo, useRef, useState, type KeyboardEvent } from 'react';
import type { GuideListItem } from '#model/guide/library/list-item';
import { handleViewGuide } from '#page/guides/open-guide';
import { searchGuides } from '#page/guides/search';
import { useHub } from '#page/hub/store';
import {
  focusSearchBox,
  searchBoxId,
  setSearchQuery,
  useSearchQuery,
} from '#page/library/search-query';
import { IconButton } from '#page/ui/controls/Button';
import { TextInput } from '#page/ui/controls/Field';
import { Icon } from '#page/ui/Icon';
import { modKey } from '#page/ui/keyboard';
import { useTranslation } from '#page/ui/text/translation';
import { resultId, resultsId, SearchResults } from './SearchResults';

/**
 * No array has an element at -1, so the lookup of the highlighted guide gives undefined.
 */
const noHighlight = -1;

/** Filters the library, or lists the matching guides in a dropdown. The arrow keys and Enter work in both cases. */
export function SearchBox({ hasDropdown }: { readonly hasDropdown: boolean }) {
  const { t } = useTranslation();
  const query = useSearchQuery();
  const guides = useHub((hub) => hub.guides);
  // Moving the highlight renders again but does not repeat the search.
  const results = useMemo(() => searchGuides(guides, query), [guides, query]);
  const [isActive, setActive] = useState(false);
  const [highlightedIndex, setHighlightedIndex] = useState(noHighlight);
  const container = useRef<HTMLDivElement>(null);
  // Also undefined when the results have become shorter than the index, in which case the arrow
  // keys start afresh.
  const highlighted = results[highlightedIndex];
  const isOpen = hasDropdown && isActive && query !== '';

  useEffect(() => {
    function handlePress({ target }: PointerEvent) {
      if (target instanceof Node && container.current?.contains(target)) return;
      setActive(false);
      setHighlightedIndex(noHighlight);
    }
    // Listens in the capture phase, so a handler further down that stops the event cannot keep the
    // dropdown open.
    document.addEventListener('pointerdown', handlePress, { capture: true });
    return () => document.removeEventListener('pointerdown', handlePress, { capture: true });
  }, []);

  // The highlight is a position in the old results, so it must not survive a new query: Enter
  // would open a different guide.
  function changeQuery(text: string) {
    setSearchQuery(text);
    setActive(true);
    setHighlightedIndex(noHighlight);
  }

  function handleSearchKeyDown(event: KeyboardEvent<HTMLInputElement>) {
    // While an input method is composing text, Enter and the arrows belong to it.
    if (event.nativeEvent.isComposing) return;
    // Zero while inactive, so that after Tab or an outside press the arrows and Enter are left to
    // the browser.
    const count = isActive ? results.length : 0;
    // Returns before preventDefault, so the focus still moves on.
    if (event.key === 'Tab') return setActive(false);
    if (event.key === 'Escape') {
      changeQuery('');
      // Here query is still the value from before this key press. With text the first Escape only
      // empties the box; with none, the box is left. setActive(false) has to come after
      // changeQuery, which sets it to true.
      if (!query) {
        setActive(false);
        event.currentTarget.blur();
      }
    } else if (event.key === 'ArrowDown' && count) {
      // Wraps at the end: with 200 results, 199 leads to (199 + 1) % 200 = 0.
      setHighlightedIndex(highlighted ? (highlightedIndex + 1) % count : 0);
    } else if (event.key === 'ArrowUp' && count) {
      // From the first row, or without a highlight, it goes to the last one.
      setHighlightedIndex(highlighted && highlightedIndex > 0 ? highlightedIndex - 1 : count - 1);
    } else if (event.key === 'Enter' && count && highlighted) {
      handleSearchResultClick(highlighted);
    } else {
      return;
    }
    // Reached only by the keys handled above. Otherwise the arrows would also move the text
    // cursor.
    event.preventDefault();
  }

  return (
    <div ref={container} role="search" className="relative ml-auto w-64 min-w-36">
      <Icon
        name="search"
        className="pointer-events-none absolute top-2.5 left-3 text-[20px] text-muted"
      />
      <TextInput
        id={searchBoxId}
        role="combobox"
        aria-label={t('library.searchPlaceholder')}
        aria-expanded={isOpen}
        aria-controls={resultsId}
        aria-activedescendant={isOpen && highlighted ? resultId(highlightedIndex) : undefined}
        autoComplete="off"
        spellCheck={false}
        placeholder={t('library.searchPlaceholder')}
        className={`bg-subtle pl-10 text-ellipsis not-focus:border-transparent ${query ? 'pr-10' : isActive ? '' : 'lg:pr-16'}`}
        value={query}
        onChange={changeQuery}
        onFocus={() => setActive(true)}
        onKeyDown={handleSearchKeyDown}
      />
      {query && (
        <IconButton
          small
          icon="close"
          title="Borrar búsqueda"
          className="absolute top-1 right-1"
          onClick={() => {
            changeQuery('');
            // The button disappears with the text, and the focus would be lost with it.
            focusSearchBox();
          }}
        />
      )}
      {!query && !isActive && (
        <kbd className="pointer-events-none absolute inset-y-0 right-3 grid place-items-center font-sans text-xs text-muted max-lg:hidden">
          {modKey()} + F
        </kbd>
      )}
      {isOpen && (
        <SearchResults
          key={query}
          guides={results}
          highlightedIndex={highlightedIndex}
          onOpen={handleSearchResultClick}
        />
      )}
    </div>
  );
}

/** While the guide loads the header has no search box, which ends the search. If the user stays, so does the search. */
function handleSearchResultClick(guide: GuideListItem): void {
  void handleViewGuide(guide);
}
