/** In the editor the header slides away while the user scrolls down. */
import { changeHub, currentHub } from '#page/hub/store';

const hideFromPx = 80;
/** At a page zoom the scroll position is fractional, and the sizes are rounded. */
const endTolerancePx = 2;

export type ScrollPosition = Pick<Element, 'scrollTop' | 'scrollHeight' | 'clientHeight'>;

export function setHeaderVisible(isHeaderVisible: boolean): void {
  if (currentHub().isHeaderVisible !== isHeaderVisible) changeHub({ isHeaderVisible });
}

export function isVisibleAfterScroll(
  wasVisible: boolean,
  lastScrollTop: number,
  { scrollTop, scrollHeight, clientHeight }: ScrollPosition,
): boolean {
  if (scrollTop <= hideFromPx) return true;
  if (scrollTop > lastScrollTop) return false;
  // At the end of a guide the browser itself moves the position back when the layout changes.
  const isAtEnd = scrollHeight - clientHeight - scrollTop <= endTolerancePx;
  return isAtEnd ? wasVisible : true;
}
