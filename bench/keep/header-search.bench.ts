import { launchSignedIn } from '../../e2e/support/signed-in';
import { median, report } from '../support/report';

const guideCount = 2000;
const stepCount = 30;
const limitMs = 50;

/** From a key press in the editor's search box to the frame that shows its results. */
export default async function headerSearch(): Promise<void> {
  const guides = Array.from({ length: guideCount }, (_, guide) => ({
    title: `Guide ${guide}`,
    description: '<p>How to write an invoice in the customer portal, and send it.</p>',
    steps: Array.from({ length: stepCount }, (_unused, step) => ({
      title: `Step ${step}`,
      description: `<p>Click <b>button ${guide}-${step}</b> in the top right corner, and wait.</p>`,
    })),
  }));
  const { page, openGuide, stop } = await launchSignedIn({ guides });
  try {
    await openGuide('Guide 0');
    const box = page.getByPlaceholder('Search guides...');
    // The first search fills the cache of texts, if idle time has not.
    await box.fill('z');
    for (const [name, key] of [
      ['a letter in every guide', 'e'],
      ['a letter in none', 'z'],
    ] as const) {
      const times: number[] = [];
      for (let round = 0; round < 11; round++) {
        await box.fill('');
        const measurement = await page.evaluateHandle(measureNextKey);
        await box.press(key);
        times.push(await measurement.evaluate(({ took }) => took));
      }
      report(`${guideCount} guides, ${name}`, median(times), { limit: limitMs });
    }
  } finally {
    await stop();
  }
}

/** Runs in the page. A task that is queued in a frame callback runs once that frame is rendered. */
function measureNextKey(): { readonly took: Promise<number> } {
  const took = new Promise<number>((resolve) => {
    const awaitFrame = (start: number) =>
      requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - start)));
    addEventListener(
      'keydown',
      ({ timeStamp }) => addEventListener('input', () => awaitFrame(timeStamp), { once: true }),
      { once: true },
    );
  });
  return { took };
}
