import { onPopoverOpen, raise } from '#page/ui/overlays/top-layer';

/** Shows a popover above all others and keeps the page from scrolling. Returns the function that undoes both. */
export function coverPage(overlay: HTMLElement): () => void {
  const listeners = new AbortController();
  const { signal } = listeners;

  function raiseAll() {
    for (const popover of [overlay, ...overlay.querySelectorAll<HTMLElement>(':popover-open')])
      raise(popover);
  }
  raiseAll();
  onPopoverOpen((popover) => overlay.contains(popover) || raiseAll(), signal);

  const { overflow } = document.body.style;
  document.body.style.overflow = 'hidden';
  for (const type of ['wheel', 'touchmove'])
    document.addEventListener(type, (event) => event.preventDefault(), {
      capture: true,
      passive: false,
      signal,
    });

  return () => {
    listeners.abort();
    document.body.style.overflow = overflow;
  };
}
