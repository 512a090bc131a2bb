/*
 * Lists the matches in a scrolling dropdown that renders only a window of rows. Scrolling sets
 * topRow, from which the rendered slice follows. The search box sets highlightedIndex, and an
 * effect scrolls that row into view, which in turn moves the slice. Rows are placed absolutely
 * inside a block as high as the whole list, so the scroll bar is right although most rows may be
 * missing. The fixed row height is what makes this arithmetic work.
 */
import { useEffect, useRef, useState } from 'react';
import type { GuideListItem } from '#model/guide/library/list-item';
import { Icon } from '#page/ui/Icon';
import { plainText } from '#page/ui/text/plain-text';
import { useTranslation } from '#page/ui/text/translation';

/** One letter can match thousands of guides, so only the rows near the visible ones are rendered. */
const rowHeight = 76;
const rowsAbove = 4;
/**
 * Counts the rows above too, so up to ten remain from the top row downwards. With topRow 20 the
 * slice starts at 16 and ends at 29.
 */
const renderedRows = 14;

export const resultsId = 'header-search-results';

/**
 * The index is the position among all results, not in the rendered slice. The search box builds
 * the same id to name the active row to screen readers.
 */
export function resultId(index: number): string {
  return `${resultsId}-${index}`;
}

interface SearchResultsProps {
  readonly guides: readonly GuideListItem[];
  readonly highlightedIndex: number;
  onOpen(guide: GuideListItem): void;
}

/** The dropdown under the search box. The focus stays in the box. */
export function SearchResults({ guides, highlightedIndex, onOpen }: SearchResultsProps) {
  const { t } = useTranslation();
  const list = useRef<HTMLDivElement>(null);
  // The search box uses the query as this component's key, so a new query mounts it afresh at row
  // 0.
  const [topRow, setTopRow] = useState(0);
  // Near the start there are fewer rows above: topRow 2 gives 0, not -2.
  const first = Math.max(0, topRow - rowsAbove);
  useEffect(() => {
    // A negative index means that nothing is highlighted, and the list stays where it is.
    if (list.current && highlightedIndex >= 0) revealRow(list.current, highlightedIndex);
  }, [highlightedIndex]);
  return (
    <div className="menu absolute top-full right-0 mt-1 flex max-h-96 w-[200%] flex-col overflow-hidden p-0">
      {guides.length === 0 && (
        <p role="status" className="p-6 text-center text-muted">
          {t('library.noResults')}
        </p>
      )}
      <div
        ref={list}
        id={resultsId}
        role="listbox"
        tabIndex={-1}
        className="overflow-y-auto"
        onMouseDown={(event) => event.preventDefault()}
        onScroll={(event) => setTopRow(Math.floor(event.currentTarget.scrollTop / rowHeight))}
      >
        <div className="relative" style={{ height: guides.length * rowHeight }}>
          {guides.slice(first, first + renderedRows).map((guide, offset) => (
            <Row
              key={guide.id}
              guide={guide}
              index={first + offset}
              count={guides.length}
              isHighlighted={first + offset === highlightedIndex}
              onClick={() => onOpen(guide)}
            />
          ))}
        </div>
      </div>
      <p lang="es" className="flex items-center gap-1 border-t px-4 py-2 text-xs text-muted">
        Navegar:
        <Icon name="arrow_upward" className="text-[16px]" />
        <Icon name="arrow_downward" className="mr-3 text-[16px]" />
        Seleccionar:
        <Icon name="keyboard_return" className="text-[16px]" />
      </p>
    </div>
  );
}

interface RowProps {
  readonly guide: GuideListItem;
  readonly index: number;
  /**
   * The number of all results. Screen readers cannot count them, because only a slice is in the
   * document.
   */
  readonly count: number;
  readonly isHighlighted: boolean;
  readonly onClick: () => void;
}

/**
 * The row cannot be reached with Tab, and the list suppresses the default of mousedown, so a click
 * opens the guide without taking the focus from the box.
 */
function Row({ guide, index, count, isHighlighted, onClick }: RowProps) {
  return (
    <button
      type="button"
      id={resultId(index)}
      role="option"
      tabIndex={-1}
      aria-selected={isHighlighted}
      aria-posinset={index + 1}
      aria-setsize={count}
      className="menu-item absolute rounded-none px-4 aria-selected:bg-primary-soft aria-selected:text-primary aria-selected:shadow-[inset_3px_0_currentcolor]"
      style={{ top: index * rowHeight, height: rowHeight }}
      onClick={onClick}
    >
      <Icon name="description" />
      <span className="min-w-0">
        <span dir="auto" className="block truncate font-semibold">
          {guide.title}
        </span>
        <span dir="auto" className="line-clamp-2 text-xs wrap-anywhere text-muted">
          {plainText(guide.description)}
        </span>
      </span>
    </button>
  );
}

/** Scrolls by the least distance that shows the row, which may not be rendered yet. */
function revealRow(list: HTMLElement, index: number): void {
  const rowTop = index * rowHeight;
  // The inner value brings the row's lower edge into view, the outer one its upper edge. For row
  // 10 in a list 380 px high, rowTop is 760: from 0 it scrolls to 760 + 76 - 380 = 456, from 900
  // back to 760, and from 500 it stays.
  const top = Math.min(rowTop, Math.max(list.scrollTop, rowTop + rowHeight - list.clientHeight));
  list.scrollTo({ top, behavior: 'smooth' });
}
