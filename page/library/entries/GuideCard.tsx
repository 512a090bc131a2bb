/*
 * Lays out one guide of the library as a card. The shared hook supplies the selection, the preview
 * text, the drag props and the opening action, and the view options decide which parts appear.
 * Only the upper area opens the guide on a click. Tags, menu and checkbox are in the footer
 * outside it, so their clicks do not reach that handler.
 */
import { memo } from 'react';
import { useViewOptions } from '../view-options';
import { Badges, Controls, Dates, type EntryProps, StepsAndMarks, Title, useEntry } from './parts';
import { Tags } from './Tags';
import { Thumbnail } from './Thumbnail';

/**
 * Through memo, a card renders again from outside only when one of its props changes identity, so
 * callers should pass unchanged guides and folders as the same objects. The hooks inside still
 * update it on their own.
 */
export const GuideCard = memo(function GuideCard(props: EntryProps) {
  const { guide } = props;
  const { showThumbnails, showDetails } = useViewOptions();
  const { isSelected, preview, dragProps, open } = useEntry(guide);
  const look = isSelected ? 'border-primary bg-primary-soft' : 'hover:shadow-sm';
  // The browser skips the contents of cards out of view and assumes 200 px for one it has not laid
  // out yet, which keeps the scroll height plausible.
  return (
    <li
      {...dragProps}
      className={`card group flex flex-col [contain-intrinsic-size:auto_200px] [content-visibility:auto] ${look}`}
    >
      <div
        className="flex flex-1 cursor-pointer flex-col p-4 pb-3"
        role="presentation"
        onClick={open}
      >
        <h2 className="flex items-center gap-2">
          <Badges guide={guide} />
          <Title guide={guide} />
        </h2>
        {preview && (
          <p dir="auto" className="mt-1 text-sm wrap-anywhere text-muted">
            {preview}
          </p>
        )}
        {showThumbnails && (
          <div className="mt-auto pt-3">
            <Thumbnail source={guide.thumbnail} fit="contain" className="h-36" />
          </div>
        )}
      </div>
      <footer className="px-4 pb-2">
        <Tags
          guide={guide}
          // One line, which scrolls. The padding is room for the focus ring.
          className="-mx-1 mb-2 overflow-x-auto p-1 pt-0 [scrollbar-width:none]"
          chipsClassName="flex w-max gap-2"
        />
        {showDetails && (
          <p className="flex flex-wrap items-center gap-x-2 text-xs text-muted">
            <Dates guide={guide} />
          </p>
        )}
        <div className="-mr-2 flex items-center">
          <span className="flex-1 text-xs font-semibold text-muted">
            {showDetails && <StepsAndMarks {...props} />}
          </span>
          <Controls guide={guide} isSelected={isSelected} />
        </div>
      </footer>
    </li>
  );
});
