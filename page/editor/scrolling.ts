/** How long the cards around a jump's target need to get their real heights. */
const SETTLE_MS = 150;
/** Beyond this many window heights, an element is jumped to. */
const MAX_SMOOTH_DISTANCE = 2;

export function cardElementId(stepId: string): string {
  return `step-${stepId}`;
}

/**
 * Scrolls an element smoothly to the middle of the view. Cards that were never on screen have estimated heights,
 * so a long smooth scroll would miss: it jumps first.
 */
export function scrollToMiddle(element: Element | null): void {
  if (!element) return;
  const glide = () => {
    // Its promise must not be returned: React would take it for the clean-up of an effect.
    void element.scrollIntoView({ block: 'center', behavior: 'smooth' });
  };
  const distance = Math.abs(element.getBoundingClientRect().top);
  if (distance < MAX_SMOOTH_DISTANCE * window.innerHeight) return glide();
  element.scrollIntoView({ block: 'center', behavior: 'instant' });
  setTimeout(glide, SETTLE_MS);
}

export function scrollToCard(stepId: string): void {
  scrollToMiddle(document.getElementById(cardElementId(stepId)));
}
