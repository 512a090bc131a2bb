/*
 * Shows the cover or the content page of a template at the largest scale that fits the free space,
 * within limits. A `ResizeObserver` measures the area, `scaleToFit` turns the measurement into a
 * scale, and the page is drawn at its fixed size and scaled by CSS. Which page is shown and
 * whether the template is active are decided by the parent, and the controls over the page only
 * report back to it.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import type { Size } from '#model/geometry';
import { IconButton } from '#page/ui/controls/Button';
import { useTranslation } from '#page/ui/text/translation';
import { LayoutTabSwitch } from '../LayoutTabSwitch';
import type { LayoutTab } from '../state';
import { ContentPagePreview } from './ContentPagePreview';
import { CoverPagePreview } from './CoverPagePreview';
import { PREVIEW_SIZE, type PagePreviewProps } from './PreviewPage';

/**
 * Free space in pixels to the left, right and below the page.
 */
const MARGIN = 32;
/** The page starts below the switch between cover and content. */
const TOP_MARGIN = 72;
const MIN_SCALE = 0.1;
/**
 * Lets the page grow by at most 20 per cent, however large the area is.
 */
const MAX_SCALE = 1.2;
/**
 * The controls are made transparent rather than removed, so the keyboard can still reach them, and
 * focus makes them visible.
 */
const ON_HOVER =
  'absolute opacity-0 transition-opacity duration-200 group-hover:opacity-100 has-focus-visible:opacity-100';

interface TemplatePreviewAreaProps extends PagePreviewProps {
  readonly layoutTab: LayoutTab;
  onLayoutTabChange(tab: LayoutTab): void;
  readonly isActive: boolean;
  onActivate?(): void;
}

/** One page of a template, scaled to fit the free space. */
export function TemplatePreviewArea(props: TemplatePreviewAreaProps) {
  const { template, onClickSection, layoutTab, onLayoutTabChange, isActive, onActivate } = props;
  const { t } = useTranslation();
  const area = useRef<HTMLDivElement>(null);
  const [scale, setScale] = useState(1);
  // Observing an element triggers a first callback, so the initial scale needs no separate
  // measurement. The page is positioned absolutely, so a new scale does not change the size of the
  // observed area and cannot set off a loop.
  useLayoutEffect(() => {
    const element = area.current;
    if (!element) return;
    const observer = new ResizeObserver(() =>
      setScale(scaleToFit(element.getBoundingClientRect())),
    );
    observer.observe(element);
    return () => observer.disconnect();
  }, []);

  const Page = layoutTab === 'cover' ? CoverPagePreview : ContentPagePreview;
  // The page is centred in the space between its margins, not in the whole area, hence the shift
  // down by (72 - 32) / 2 = 20 pixels.
  return (
    <div ref={area} className="group @container relative min-w-0 flex-1 overflow-clip bg-subtle">
      <div
        className="absolute left-1/2 -translate-1/2 transition-transform duration-100"
        style={{ top: `calc(50% + ${(TOP_MARGIN - MARGIN) / 2}px)`, scale }}
      >
        <Page template={template} onClickSection={onClickSection} />
      </div>
      <div className={`${ON_HOVER} top-4 left-1/2 flex -translate-x-1/2 rounded-md shadow-md`}>
        <LayoutTabSwitch value={layoutTab} onChange={onLayoutTabChange} />
      </div>
      {!isActive && onActivate && (
        // A narrow area has no room for both at the top.
        <div className={`${ON_HOVER} right-4 bottom-4 @xs:top-4 @xs:bottom-auto`}>
          <IconButton
            icon="check"
            title={t('settings.templates.activate')}
            className="rounded-full shadow-md [--ground:var(--success)] [--text:var(--surface-color)]"
            onClick={onActivate}
          />
        </div>
      )}
    </div>
  );
}

/**
 * The tighter direction decides. With a page of 595 by 842, an area of 659 by 525 gives 595 / 595
 * = 1 across and 421 / 842 = 0.5 down, so the result is 0.5. An area narrower than its margins
 * gives a negative value, which the lower limit raises to 0.1.
 */
function scaleToFit({ width, height }: Size): number {
  const scaleX = (width - 2 * MARGIN) / PREVIEW_SIZE.width;
  const scaleY = (height - TOP_MARGIN - MARGIN) / PREVIEW_SIZE.height;
  return Math.max(MIN_SCALE, Math.min(scaleX, scaleY, MAX_SCALE));
}
