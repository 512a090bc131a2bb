/** The browser stacks popovers in the order of their opening. These functions keep one above those that open later. */

/** Moves an open popover above all others. */
export function raise(popover: HTMLElement): void {
  popover.togglePopover(false);
  popover.togglePopover(true);
}

/** Calls back after each popover that opens, but before the next paint, so that raising another does not flicker. */
export function onPopoverOpen(callback: (popover: Element) => void, signal: AbortSignal): void {
  function handleToggle({ target, newState }: ToggleEvent) {
    if (newState !== 'open' || !(target instanceof Element)) return;
    queueMicrotask(() => signal.aborted || callback(target));
  }
  document.addEventListener('beforetoggle', handleToggle, { capture: true, signal });
}
