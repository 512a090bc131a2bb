/*
 * Runs the same editing session on a short and on a long guide, and uses the short one's figures
 * as yardsticks and limits for the long one. A session opens the guide, types in a field and drags
 * a step three times. Afterwards the long guide is scrolled to its end, and two long guides are
 * opened in turn to see whether the heap grows. Each part starts from the library, so the guide
 * before it has to be left first.
 */
import type { Page } from 'playwright-core';
import { dragAndDrop } from '../../e2e/support/drag-and-drop';
import type { Program } from '../../e2e/support/driver';
import { type GuideDraft, pngPicture } from '../../e2e/support/guides';
import { launchSignedIn, type SignedIn } from '../../e2e/support/signed-in';
import { waitForView } from '../../e2e/support/views';
import { keyPressesToPaint } from '../support/key-to-paint';
import { median, report } from '../support/report';
import { timeUntilVisible } from '../support/time-until-visible';

const LONG_STEPS = 200;
/** Opened in turn. Each opening reads new Blobs, so it costs as much memory as a different guide would. */
const LONG_GUIDES = ['Long A', 'Long B'] as const;
/**
 * An even number, so that the second and the last opening (indexes 1 and 19) show the same one of
 * the two guides and their heaps can be compared.
 */
const OPENINGS = 20;

/** The editor with 200 steps and as many screenshots of 1920x1080, beside a guide of 3 steps. */
export default async function measure(): Promise<void> {
  const guides = [draft('Short', 3), ...LONG_GUIDES.map((title) => draft(title, LONG_STEPS))];
  const app = await launchSignedIn({ guides });
  try {
    // Has to come first, since the limits below are built on it: a key press that takes 20 ms here
    // allows 37 ms in the long guide.
    const short = await measureEditing(app, 'Short', 3);
    await leave(app);
    const long = await measureEditing(app, LONG_GUIDES[0], LONG_STEPS);
    report('click to first cards', long.open, {
      limit: 300,
      yardstick: { name: '3 steps', value: short.open },
    });
    report('key press to paint', long.key, {
      limit: short.key + 17,
      yardstick: { name: '3 steps', value: short.key },
    });
    report('drop to paint', long.drop, {
      limit: short.drop + 50,
      yardstick: { name: '3 steps', value: short.drop },
    });
    report(
      'longest task while scrolling (0: none over 50 ms)',
      await app.page.evaluate(scrollToEnd),
      { limit: 50 },
    );
    await leave(app);
    await measureMemory(app);
  } finally {
    await app.stop();
  }
}

function draft(title: string, length: number): GuideDraft {
  // Encoded once for the whole guide; the steps below wrap the same bytes.
  const picture = pngPicture({ width: 1920, height: 1080 });
  const steps = Array.from({ length }, (_, index) => ({
    title: `Step ${index} of this guide`,
    description: '<p>Press <b>Save</b> and wait until the window has closed.</p>',
    clickPoint: { x: 0.5, y: 0.5 },
    // Separate Blobs, so that each is stored and decoded by itself.
    picture: new Blob([picture], { type: picture.type }),
  }));
  return { title, steps };
}

async function open({ page, openGuide }: SignedIn, title: string, steps: number): Promise<void> {
  await openGuide(title);
  // Waits for the exact number of cards, so a guide that shows its cards in portions counts as
  // open only when the last one is there.
  await page.waitForFunction(
    (count) => document.querySelectorAll('[data-step-card]').length === count,
    steps,
  );
}

async function leave({ page }: SignedIn): Promise<void> {
  await page.evaluate(() =>
    document.querySelector('[data-step-card]')?.closest('main')?.scrollTo(0, 0),
  );
  // Playwright's locators keep the elements that they found alive, which would count as a leak.
  await page.evaluate(() =>
    [...document.querySelectorAll('button')]
      .find((button) => button.textContent.includes('Back to Library'))
      ?.click(),
  );
  // The click above passes over a missing button in silence, so this wait is what makes sure that
  // the guide was left.
  await waitForView(page, 'library');
}

async function measureEditing(app: SignedIn, title: string, steps: number) {
  const { program, page } = app;
  // Not awaited here, since it has to be listening before the click that opens the guide. Its
  // result is collected at the end, and tells when the first card showed, not when all did.
  const opened = timeUntilVisible(page, 'click', '[data-step-card]');
  await open(app, title, steps);
  await program.click(page.locator('[data-step-card] h2').first());
  await program.click(page.locator('[contenteditable]'));
  const key = median(await keyPressesToPaint(program, page));
  await program.press('Escape');
  const drops: number[] = [];
  // A quick second press on the same spot would be a double click, which starts no drag.
  for (const offset of [-6, 6, -6]) drops.push(await dropToPaint(program, page, offset));
  return { open: await opened, key, drop: median(drops) };
}

/** Drags the second step onto the first. */
async function dropToPaint(program: Program, page: Page, offsetX: number): Promise<number> {
  // Looked up anew for each drag, so it is whichever step is second at that time.
  const handle = page.locator('[data-step-card] [draggable="true"]').nth(1);
  // Centred, so that the drop point 130 px further up still lies within the window.
  await handle.evaluate((element) => element.scrollIntoView({ block: 'center' }));
  const { x, y } = await program.placeOf(handle);
  const from = { x: x + offsetX, y };
  // The handle refers to the live object in the page, which the listener fills in later and the
  // wait below keeps reading.
  const drop = await page.evaluateHandle(() => {
    const timing = { took: 0 };
    // A timeout set within an animation frame runs after that frame's rendering, so the time
    // includes the paint. The event's timeStamp and performance.now share one clock.
    const onDrop = ({ timeStamp }: Event) =>
      requestAnimationFrame(() => setTimeout(() => (timing.took = performance.now() - timeStamp)));
    // Capturing on the window sees the drop before handlers further down can stop it, and once
    // keeps a later drop from changing this timing.
    addEventListener('drop', onDrop, { capture: true, once: true });
    return timing;
  });
  await dragAndDrop(program, page, from, { ...from, y: from.y - 130 });
  await page.waitForFunction((timing) => timing.took > 0, drop);
  return (await drop.jsonValue()).took;
}

/** Runs in the page. Scrolls down by a few wheel notches a frame, and returns the longest task. */
async function scrollToEnd(): Promise<number> {
  // The function is sent to the page as source text, so it can use the page's globals but nothing
  // from this module.
  const area = document.querySelector('[data-step-card]')?.closest('main');
  if (!area) throw new Error('The editor is not shown.');
  let longest = 0;
  const observer = new PerformanceObserver((list) => {
    longest = Math.max(longest, ...list.getEntries().map((task) => task.duration));
  });
  observer.observe({ type: 'longtask' });
  // The slack of 2 px ends the loop although scrollTop can be a fraction that never adds up to the
  // full height.
  while (area.scrollTop + area.clientHeight < area.scrollHeight - 2) {
    area.scrollBy(0, 500);
    await new Promise(requestAnimationFrame);
  }
  observer.disconnect();
  return longest;
}

async function measureMemory(app: SignedIn): Promise<void> {
  const session = await app.page.context().newCDPSession(app.page);
  const megabytes: number[] = [];
  for (let index = 0; index < OPENINGS; index++) {
    await open(app, LONG_GUIDES[index % LONG_GUIDES.length] ?? '', LONG_STEPS);
    await leave(app);
    // The first opening is left out because it also pays for what is loaded only once. The two
    // indexes must differ, or there would be a single sample and the last would be NaN.
    if (index !== 1 && index !== OPENINGS - 1) continue;
    // Otherwise objects that are merely waiting for collection would count as growth.
    await session.send('HeapProfiler.collectGarbage');
    const { usedSize, embedderHeapUsedSize } = await session.send('Runtime.getHeapUsage');
    megabytes.push((usedSize + embedderHeapUsedSize) / 1e6);
  }
  const [second = NaN, last = NaN] = megabytes;
  report(`script and DOM heap after ${OPENINGS} guides`, last, {
    unit: 'MB',
    yardstick: { name: 'after the second', value: second, maxRatio: 1.2 },
  });
}
