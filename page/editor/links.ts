import type { MouseEvent } from 'react';
import { desktop } from '#page/outside/desktop';

export function clickedLink({ target }: MouseEvent): HTMLAnchorElement | null {
  return target instanceof Element ? target.closest('a') : null;
}

/** Opens a clicked web link in the system's browser, unless it is in a text that is being edited. */
export function handleContentClick(event: MouseEvent): void {
  const link = clickedLink(event);
  const address = link?.getAttribute('href') ?? '';
  if (link?.isContentEditable || !/^https?:/i.test(address)) return;
  event.preventDefault();
  event.stopPropagation();
  void desktop.openExternal(address);
}
