import { useLayoutEffect, useState } from 'react';
import { reuseEqualParts } from '#model/account/fields';
import type { Rect, Size } from '#model/geometry';

/** A target that has just appeared may still be moving into place, which no event reports. */
const SETTLE_MS = 1000;
const SETTLE_INTERVAL_MS = 100;

export interface Target {
  readonly rect: Rect;
  readonly viewport: Size;
}

/** Where the element with this id is in the window; undefined while it is not shown. */
export function useTarget(id: string | undefined): Target | undefined {
  const [target, setTarget] = useState<Target>();
  useLayoutEffect(() => {
    if (!id) return;
    const stop = followElement(id, (next) => setTarget((last) => reuseEqualParts(last, next)));
    return () => {
      stop();
      setTarget(undefined);
    };
  }, [id]);
  return target;
}

function followElement(id: string, onMeasure: (target: Target | undefined) => void): () => void {
  let element: HTMLElement | null = null;
  let interval: number | undefined;
  let timeout: number | undefined;
  const resizes = new ResizeObserver(update);
  // Screens are loaded on first use, so the element can appear at any time.
  const mutations = new MutationObserver(update);

  function update() {
    const found = document.getElementById(id);
    if (found !== element) adopt(found);
    onMeasure(element ? measure(element) : undefined);
  }
  function adopt(found: HTMLElement | null) {
    release();
    element = found;
    if (!found) return;
    // The user cannot scroll to it while the overlay is shown.
    found.scrollIntoView({ block: 'nearest', behavior: 'instant' });
    resizes.observe(found);
    interval = window.setInterval(update, SETTLE_INTERVAL_MS);
    timeout = window.setTimeout(() => clearInterval(interval), SETTLE_MS);
  }
  function release() {
    resizes.disconnect();
    clearInterval(interval);
    clearTimeout(timeout);
  }

  mutations.observe(document.body, { childList: true, subtree: true });
  window.addEventListener('resize', update);
  window.addEventListener('scroll', update, { capture: true });
  update();
  return () => {
    release();
    mutations.disconnect();
    window.removeEventListener('resize', update);
    window.removeEventListener('scroll', update, { capture: true });
  };
}

/** The element's own popups count as part of it, or the palette of a colour picker could not be used. */
function measure(element: HTMLElement): Target | undefined {
  if (!element.checkVisibility()) return undefined;
  const parts = [element, ...element.querySelectorAll(':popover-open')];
  const boxes = parts.map((part) => part.getBoundingClientRect());
  const x = Math.min(...boxes.map(({ left }) => left));
  const y = Math.min(...boxes.map(({ top }) => top));
  const width = Math.max(...boxes.map(({ right }) => right)) - x;
  const height = Math.max(...boxes.map(({ bottom }) => bottom)) - y;
  return { rect: { x, y, width, height }, viewport: { width: innerWidth, height: innerHeight } };
}
