import type { Page } from 'playwright-core';

/** Milliseconds from the last such event to the first frame that shows an element. */
export function timeUntilVisible(
  page: Page,
  event: 'click' | 'keydown',
  selector: string,
): Promise<number> {
  return page.evaluate(
    ([name, wanted]) =>
      new Promise<number>((resolve) => {
        let sent = 0;
        addEventListener(name, ({ timeStamp }) => (sent = timeStamp), true);
        const check = () => {
          if (!sent || !document.querySelector(wanted)?.checkVisibility())
            return requestAnimationFrame(check);
          return requestAnimationFrame(() => resolve(performance.now() - sent));
        };
        check();
      }),
    [event, selector] as const,
  );
}
