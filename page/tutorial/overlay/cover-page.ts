/** Shows a popover above all others and keeps the page from scrolling. Returns the function that undoes both. */
export function coverPage(overlay: HTMLElement): () => void {
  const listeners = new AbortController();
  const { signal } = listeners;

  // The top layer is stacked in the order of opening, so the overlay enters it again after each dialog or menu.
  function raise() {
    if (signal.aborted) return;
    for (const popover of [overlay, ...overlay.querySelectorAll<HTMLElement>(':popover-open')]) {
      popover.togglePopover(false);
      popover.togglePopover(true);
    }
  }
  function handleToggle({ target, newState }: ToggleEvent) {
    const isOwn = target instanceof Node && overlay.contains(target);
    if (newState === 'open' && !isOwn) queueMicrotask(raise);
  }
  raise();
  // "toggle" comes only after the next paint, which would flicker.
  document.addEventListener('beforetoggle', handleToggle, { capture: true, signal });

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
