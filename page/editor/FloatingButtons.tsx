/*
 * Two round buttons that float over the guide and appear only when they are of use. One depends on
 * state in the hub and on reading aloud, the other on how far the surrounding area is scrolled.
 * Both render nothing while they are not needed.
 */
import { useCallback, useSyncExternalStore } from 'react';
import { handleBackToLibrary } from '#page/guides/library';
import { useHub } from '#page/hub/store';
import { IconButton } from '#page/ui/controls/Button';
import { useScrollArea } from '#page/ui/ScrollArea';
import { useTranslation } from '#page/ui/text/translation';
import { useIsReading } from './read-aloud/playback';

/**
 * In pixels. The button shows above this value, not at it.
 */
const SCROLL_TO_TOP_FROM = 300;
const FLOATING =
  'absolute z-header rounded-full shadow-sm [--edge:var(--border-color)] [--ground:var(--raised-color)]';

/** Stands in for the header's back button while the header has slid away. */
export function FloatingBackButton() {
  const { t } = useTranslation();
  const isHeaderVisible = useHub((hub) => hub.isHeaderVisible);
  const isReading = useIsReading();
  if (isHeaderVisible || isReading) return null;
  return (
    <IconButton
      icon="chevron_left"
      title={t('stepGuide.backToLibrary')}
      className={`${FLOATING} top-3 left-6`}
      onClick={() => void handleBackToLibrary()}
    />
  );
}

export function ScrollToTopButton() {
  const { t } = useTranslation();
  const area = useScrollArea();
  // The function stays the same until the area changes. A new one on every render would make React
  // remove and add the listener each time.
  const subscribe = useCallback(
    (onScroll: () => void) => {
      area?.addEventListener('scroll', onScroll, { passive: true });
      return () => area?.removeEventListener('scroll', onScroll);
    },
    [area],
  );
  // The snapshot is a boolean, so scrolling redraws the button only when the limit is crossed.
  // Without an area the position counts as 0 and the button stays hidden.
  const isShown = useSyncExternalStore(
    subscribe,
    () => (area?.scrollTop ?? 0) > SCROLL_TO_TOP_FROM,
  );
  if (!isShown) return null;
  return (
    <IconButton
      icon="arrow_upward"
      title={t('common.scrollToTop')}
      // Clear of the assistant's button on the right edge.
      className={`${FLOATING} right-18 bottom-8`}
      onClick={() => area?.scrollTo({ top: 0, behavior: 'smooth' })}
    />
  );
}
