import { startScriptedAi } from '#standin/ai/service';
import { recordedSteps } from '../e2e/guides';
import { launchSignedIn } from '../e2e/signed-in';
import { report } from './report';

const STEPS = 100;
const DESCRIPTION = `<p>${'Press the <b>button</b> and wait until the window has closed. '.repeat(4)}</p>`;

const WATCH_PAUSES = `(() => {
  let last = performance.now();
  window.longestPause = 0;
  setInterval(() => {
    const now = performance.now();
    window.longestPause = Math.max(window.longestPause, now - last);
    last = now;
  });
})()`;
const READ_AFTER_PAINT = `new Promise((resolve) =>
  requestAnimationFrame(() => setTimeout(() => resolve(window.longestPause), 50)))`;

/** The page's longest pause from choosing a style until the restyled guide is painted. */
export default async function measure(): Promise<void> {
  const ai = await startScriptedAi();
  const steps = recordedSteps(STEPS).map((step) => ({ ...step, description: DESCRIPTION }));
  const app = await launchSignedIn({ env: ai.env, guides: [{ title: 'Guide', steps }] });
  const { program, page } = app;
  try {
    await app.openGuide('Guide');
    await page
      .locator('[data-step-card]')
      .nth(STEPS - 1)
      .waitFor({ state: 'attached' });
    await program.click(page.getByTitle('Change Style'));
    await page.getByText('Switch to formal tone').waitFor();
    await page.evaluate(WATCH_PAUSES);
    // No locator runs meanwhile: its search of the page would count as a pause.
    await program.press('Return');
    await page.waitForFunction(`document.querySelector('h1').textContent.startsWith('AI')`);
    const pause = await page.evaluate<number>(READ_AFTER_PAINT);
    report(`longest pause while ${STEPS} steps are restyled`, pause, { limit: 100 });
  } finally {
    await app.stop();
    await ai.close();
  }
}
