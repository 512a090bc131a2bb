/** The glow is so soft and slow that two frames a second look continuous. */
const frameMs = 500;

/**
 * Advances the paused background animations of an element by a timer, for use as a `ref`. A running animation,
 * even in steps, keeps the compositor busy 60 times a second, which is costly without a graphics card.
 */
export function driftGlow(element: HTMLElement | null): () => void {
  const timer = setInterval(() => {
    for (const animation of element?.getAnimations({ subtree: true }) ?? [])
      if (animation instanceof CSSAnimation && animation.animationName === 'drift')
        animation.currentTime = Number(animation.currentTime) + frameMs;
  }, frameMs);
  return () => clearInterval(timer);
}
