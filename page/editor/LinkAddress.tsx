import { useEffect, useState } from 'react';
import { clamp } from '#model/clamp';

const GAP_PX = 4;
const WINDOW_MARGIN_PX = 8;

/** Shows the address of the link under the pointer. In the top layer, since rich texts are clipped to their boxes. */
export function LinkAddress() {
  const [link, setLink] = useState<Element | null>(null);
  useEffect(() => {
    function handlePointerOver({ target }: PointerEvent) {
      setLink(target instanceof Element ? target.closest('.rte-content a[href]') : null);
    }
    document.addEventListener('pointerover', handlePointerOver);
    return () => document.removeEventListener('pointerover', handlePointerOver);
  }, []);

  function showAbove(tooltip: HTMLElement | null) {
    if (!tooltip || !link) return;
    tooltip.togglePopover(true);
    // The first line of a link that wraps.
    const { x, y, width } = link.getClientRects()[0] ?? new DOMRect();
    const { offsetWidth, offsetHeight } = tooltip;
    const rightmost = Math.max(WINDOW_MARGIN_PX, innerWidth - offsetWidth - WINDOW_MARGIN_PX);
    const left = clamp(x + (width - offsetWidth) / 2, WINDOW_MARGIN_PX, rightmost);
    tooltip.style.translate = `${left}px ${y - offsetHeight - GAP_PX}px`;
  }
  if (!link) return null;
  return (
    <div
      ref={showAbove}
      popover="manual"
      role="tooltip"
      className="pointer-events-none inset-auto top-0 left-0 m-0 max-w-[min(40rem,90vw)] truncate rounded-sm border bg-surface px-2 py-0.5 text-xs text-ink"
    >
      {`${link.getAttribute('href')} \u00a0↗`}
    </div>
  );
}
