/**
 * Returns a `ref` for an element in which the paused CSS animations advance by a timer, `frameMs` at a time. A
 * running animation, even in steps, keeps the compositor busy 60 times a second, which is costly without a graphics
 * card.
 */
export function animateByTimer(frameMs: number): (element: HTMLElement | null) => () => void {
  return (element) => {
    const timer = setInterval(() => {
      for (const animation of element?.getAnimations({ subtree: true }) ?? [])
        if (animation instanceof CSSAnimation && animation.playState === 'paused')
          animation.currentTime = Number(animation.currentTime) + frameMs;
    }, frameMs);
    return () => clearInterval(timer);
  };
}
