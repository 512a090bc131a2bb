/*
 * Draws one guide of the library as a button that opens it, with title, tags, date, step count and
 * marks for folder and favourite. Work is put off for rows out of view: the browser skips their
 * layout, and each picture waits for an observer before its address is requested.
 */
import { memo, useEffect, useRef, useState } from 'react';
import type { Folder } from '#model/guide/guide';
import type { GuideListItem, Thumbnail } from '#model/guide/list-item';
import { handleViewGuide } from '#page/guides/open-guide';
import { thumbnailAddress } from '#page/guides/store';
import { Icon } from '#page/ui/Icon';
import { FolderFilledIcon, StarFilledIcon } from '#page/ui/pictures';
import { useTranslation } from '#page/ui/translation';

interface GuideRowProps {
  readonly guide: GuideListItem;
  readonly steps: number;
  /** One for all rows: it takes longer to make than the rest of a row. */
  readonly dates: Intl.DateTimeFormat;
  readonly folder: Folder | undefined;
}

/**
 * `memo` compares the props by identity. A caller that makes a new `dates` or `guide` object for
 * each render would have every row drawn again.
 */
export const GuideRow = memo(function GuideRow({ guide, steps, dates, folder }: GuideRowProps) {
  const { t } = useTranslation();
  // Not a number where older guides have no time: to write that as a date would fail, and the whole list with it.
  const changed = Date.parse(guide.modifiedAt ?? guide.createdAt);
  // A row out of view counts as 90 pixels high until it has been drawn, and then as its last
  // height, so 100 undrawn rows take 9000 pixels. The date shows only if `changed > 0`, which is
  // false for NaN, and the step count stays either way.
  return (
    <li className="[contain-intrinsic-size:auto_90px] [content-visibility:auto]">
      <button
        type="button"
        id={guide.id}
        className="flex w-full items-center gap-4 rounded-lg px-4 py-3 text-left -outline-offset-4 hover:bg-subtle/60"
        onClick={() => void handleViewGuide(guide)}
      >
        <Picture thumbnail={guide.thumbnail} />
        <span className="grid min-w-0 flex-1 gap-1">
          <span className="truncate font-semibold">
            {guide.title || t('app.steps.blankGuideTitle')}
          </span>
          {guide.tags.length > 0 && (
            <span className="flex flex-wrap gap-2">
              {guide.tags.map((tag) => (
                <span key={tag} className="tag">
                  {tag}
                </span>
              ))}
            </span>
          )}
          <span className="flex flex-wrap items-center gap-2 text-xs text-muted">
            {changed > 0 && (
              <>
                {t('library.modifiedOn')} {dates.format(changed)}
                <i className="h-3 border-l" />
              </>
            )}
            {steps === 1 ? t('library.steps_one') : t('library.steps_other', steps)}
            {folder && <FolderFilledIcon customColor={folder.color} title={folder.name} />}
            {guide.isFavorite && <StarFilledIcon title={t('library.folders.favorites')} />}
          </span>
        </span>
      </button>
    </li>
  );
});

/** Read from the disk when it comes into view. */
function Picture({ thumbnail }: { readonly thumbnail: Thumbnail | undefined }) {
  const box = useRef<HTMLSpanElement>(null);
  // Undefined until the picture has been read. Meanwhile the box is empty, as the icon is only for
  // guides without a thumbnail.
  const [address, setAddress] = useState<string>();
  useEffect(() => {
    if (!thumbnail || !box.current) return undefined;
    const observer = new IntersectionObserver(([entry]) => {
      // The first report comes as soon as observing starts, whether or not the box is in view.
      if (!entry?.isIntersecting) return;
      // Stops before the read begins, so that scrolling back and forth does not request the
      // picture again.
      observer.disconnect();
      // A failed read is ignored, and the box stays empty.
      thumbnailAddress(thumbnail).then(setAddress, () => undefined);
    });
    observer.observe(box.current);
    // Also ends the wait of a row that goes before it was ever in view.
    return () => observer.disconnect();
  }, [thumbnail]);
  return (
    <span
      ref={box}
      className="grid h-14 w-24 flex-none place-items-center overflow-hidden rounded-md border bg-subtle text-muted"
    >
      {address && <img src={address} alt="" className="size-full object-cover" />}
      {!thumbnail && <Icon name="description" />}
    </span>
  );
}
