/*
 * Lays out one guide of the library as a row, from the same shared parts as the card. The text
 * area opens the guide on a click, and the tags lie inside it, so they have to stop their own
 * clicks. The thumbnail and the controls are beside that area and do not open anything through it.
 */
import { memo } from 'react';
import { useViewOptions } from '../view-options';
import {
  Badges,
  Controls,
  Dates,
  type EntryProps,
  Separator,
  StepsAndMarks,
  Title,
  useEntry,
} from './parts';
import { Tags } from './Tags';
import { Thumbnail } from './Thumbnail';

/**
 * Memo compares the props by identity, so a row is left alone when the list around it renders with
 * the same guide, step count and folder.
 */
export const GuideRow = memo(function GuideRow(props: EntryProps) {
  const { guide } = props;
  const { showThumbnails, showDetails } = useViewOptions();
  const { isSelected, preview, dragProps, open } = useEntry(guide);
  // The selected look uses an outline, which takes up no room, so selecting a row does not shift
  // its neighbours.
  const look = isSelected
    ? 'bg-primary-soft outline -outline-offset-1 outline-primary'
    : 'hover:bg-subtle/60';
  return (
    <li
      {...dragProps}
      className={`group flex items-center gap-2 pr-2 [contain-intrinsic-size:auto_120px] [content-visibility:auto] first:rounded-t-lg last:rounded-b-lg ${look}`}
    >
      <div className="min-w-0 flex-1 cursor-pointer py-3 pl-4" role="presentation" onClick={open}>
        <h2 className="flex items-center gap-2">
          <Title guide={guide} />
          <Badges guide={guide} />
        </h2>
        <Tags
          guide={guide}
          className="mt-1"
          chipsClassName="flex max-w-full flex-wrap items-center gap-2"
        />
        {preview && (
          <p dir="auto" className="mt-2 text-sm wrap-anywhere">
            {preview}
          </p>
        )}
        {showDetails && (
          <p className="mt-2 flex flex-wrap items-center gap-x-2 text-xs text-muted">
            <Dates guide={guide} />
            <Separator />
            <StepsAndMarks {...props} />
          </p>
        )}
      </div>
      {showThumbnails && (
        <Thumbnail source={guide.thumbnail} fit="cover" className="my-3 ml-2 h-20 w-32" />
      )}
      <Controls guide={guide} isSelected={isSelected} />
    </li>
  );
});
