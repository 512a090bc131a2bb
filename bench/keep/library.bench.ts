import type { Locator, Page } from 'playwright-core';
import { type GuideDraft, pngPicture } from '../../e2e/support/guides';
import { injectModule } from '../../e2e/support/inject-module';
import { launchSignedIn, type SignedIn } from '../../e2e/support/signed-in';
import { keyPressesToPaint } from '../support/key-to-paint';
import { median, report } from '../support/report';

const movedCount = 200;
const pauseLimit = { limit: 100 };

/** A library of 2,000 guides of 30 steps: searching, starring, scrolling with thumbnails, and a bulk move. */
export default async function measure(): Promise<void> {
  const session = await launchSignedIn({
    guides: library(),
    folders: [{ id: 'work', name: 'Work' }],
  });
  try {
    const stopWatching = await watchPauses(session.page);
    // The plain texts are made in idle time.
    await session.page.waitForTimeout(8000);
    report('longest pause while the search is prepared', await stopWatching(), pauseLimit);
    await measureSearch(session);
    await measureStar(session);
    await measureScrolling(session);
    await measureMove(session);
  } finally {
    await session.stop();
  }
}

function library(): GuideDraft[] {
  const screenshot = pngPicture({ width: 1920, height: 1080 });
  const words = 'the quick brown fox jumps over it'.split(' ');
  return Array.from({ length: 2000 }, (_, guide) => ({
    title: `Guide ${guide}`,
    description: '<p>What this guide is for.</p>',
    tags: ['one', `tag ${guide % 50}`],
    steps: Array.from({ length: 30 }, (_step, step) => ({
      title: `Step ${step} of guide ${guide}`,
      // Each further word of the typed sentence narrows the list.
      description: `<p>Press <b>Save</b> and wait until ${words.slice(0, guide % 8).join(' ')}.</p>`,
      picture:
        step === 0 && guide < 400 ? new Blob([screenshot], { type: 'image/png' }) : undefined,
    })),
  }));
}

async function measureSearch({ program, page }: SignedIn): Promise<void> {
  await program.click(page.getByPlaceholder('Search guides...'));
  const paints = await keyPressesToPaint(program, page);
  report('key press to list, median', median(paints), { limit: 50 });
  report('key press to list, longest', Math.max(...paints), { limit: 50 });
  await program.press('ctrl+a', 'BackSpace');
}

async function measureStar({ program, page }: SignedIn): Promise<void> {
  const paints: number[] = [];
  for (let row = 1; row <= 5; row++) {
    const entry = `main li:nth-child(${row})`;
    await program.click(page.locator(`${entry} [aria-haspopup]`));
    const item = page.locator('[role="menuitem"]', { hasText: 'Add to favorites' });
    paints.push(await clickUntil(item, `${entry} svg`, 'Favorites'));
  }
  report('star to its paint, median', median(paints), { limit: 100 });
  report('star to its paint, longest', Math.max(...paints), { limit: 100 });
}

async function measureScrolling({ program, page }: SignedIn): Promise<void> {
  await program.click(page.getByTitle('Options'));
  await program.click(page.getByText('Show Thumbnails'));
  await program.press('Escape');
  const { x, y } = await program.placeOf(page.locator('main li').nth(2));
  const stopWatching = await watchPauses(page);
  const wheel = ['click', '--repeat', '300', '--delay', '15', '5'];
  await program.run('xdotool', 'mousemove', `${x}`, `${y}`, ...wheel);
  report('longest pause while scrolling with thumbnails', await stopWatching(), pauseLimit);
}

async function measureMove({ program, page, person }: SignedIn): Promise<void> {
  const ids = Array.from({ length: movedCount }, (_, index) => `guide_${index + 1}`);
  const { moveAndList } = await injectModule<{
    moveAndList: (userId: string, ids: string[]) => number;
  }>(page, 'page/guides/testing/bare-move.ts');
  const bare = await moveAndList(person.uid, ids);

  await page.evaluate((count) => {
    const boxes = document.querySelectorAll<HTMLElement>('[title="Seleccionar"]');
    for (const box of [...boxes].slice(0, count)) box.click();
  }, movedCount);
  await program.click(page.getByText(`Actions (${movedCount})`).locator('..'));
  await program.click(page.locator('[role="menuitem"][aria-haspopup]'));
  const folder = page.locator('[role="menuitem"]', { hasText: 'Work' });
  await folder.waitFor();
  const stopWatching = await watchPauses(page);
  report(`${movedCount} guides moved`, await clickUntil(folder, 'nav .count', `${movedCount}`), {
    yardstick: { name: 'the store alone', value: bare, maxRatio: 2 },
  });
  report('longest pause while they are moved', await stopWatching(), pauseLimit);
}

/** Milliseconds from a click to the paint of an element with this text. */
function clickUntil(target: Locator, selector: string, text: string): Promise<number> {
  return target.evaluate(
    async (element: HTMLElement, wanted) => {
      const start = performance.now();
      element.click();
      const isShown = () =>
        [...document.querySelectorAll(wanted.selector)].some(
          (found) => found.textContent === wanted.text,
        );
      while (!isShown()) await new Promise(requestAnimationFrame);
      await new Promise((resolve) => setTimeout(resolve));
      return performance.now() - start;
    },
    { selector, text },
  );
}

/**
 * Returns a function that stops watching, and gives the longest frame with its tasks; 0 if all took under 50 ms.
 * A timer would overstate it: the browser holds timers back while the user scrolls.
 */
async function watchPauses(page: Page): Promise<() => Promise<number>> {
  const stop = await page.evaluateHandle(() => {
    const frames: PerformanceEntry[] = [];
    const observer = new PerformanceObserver((list) => frames.push(...list.getEntries()));
    observer.observe({ type: 'long-animation-frame' });
    return () => {
      frames.push(...observer.takeRecords());
      observer.disconnect();
      return Math.max(0, ...frames.map((frame) => frame.duration));
    };
  });
  return () => stop.evaluate((stopWatching) => stopWatching());
}
