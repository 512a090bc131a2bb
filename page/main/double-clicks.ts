import { currentHub } from '#page/hub/store';

/**
 * A guide opens with one click, yet people double-click it. The second click must not press what the editor has
 * there. The same goes for the way back. Returns the function that stops it.
 */
export function ignoreClicksForLastScreen(): () => void {
  let screenOfFirstClick: string | undefined;
  function filter(event: MouseEvent) {
    // The browser counts the clicks of a series, and the presses and releases that they consist of.
    const isFirst = event.detail <= 1;
    if (isFirst && event.type === 'mousedown') screenOfFirstClick = currentScreen();
    if (isFirst || screenOfFirstClick === currentScreen()) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  }
  const types = ['mousedown', 'mouseup', 'click', 'dblclick'] as const;
  for (const type of types) window.addEventListener(type, filter, { capture: true });
  return () => {
    for (const type of types) window.removeEventListener(type, filter, { capture: true });
  };
}

function currentScreen(): string {
  const { view, currentGuide } = currentHub();
  return `${view} ${currentGuide?.id ?? ''}`;
}
