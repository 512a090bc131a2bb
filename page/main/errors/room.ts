import { currentHub } from '#page/hub/store';

/** The room that the page leaves for the errors, which would otherwise cover controls until they are closed. */
let height = 0;

/** While this has changed, so has the scroll position, without the user's doing. */
export function topErrorsHeight(): number {
  return height;
}

/** The errors are in the top layer, above dialogs, so the page cannot lay them out itself. */
export function reserveRoom(errors: HTMLElement | null): (() => void) | undefined {
  if (!errors) return undefined;
  const observer = new ResizeObserver(() => setHeight(errors.offsetHeight));
  observer.observe(errors);
  return () => {
    observer.disconnect();
    setHeight(0);
  };
}

/**
 * What scrolls below gives way at its top edge, so that the text that somebody is reading stays where it is. The top of
 * the library moves down instead, or its toolbar would cover the first guide.
 */
function setHeight(next: number): void {
  document.documentElement.style.setProperty('--top-errors-height', `${next}px`);
  const isLibrary = currentHub().view === 'library';
  for (const area of document.querySelectorAll('main')) {
    if (area.scrollTop > 0 || !isLibrary) area.scrollTop += next - height;
  }
  height = next;
}
