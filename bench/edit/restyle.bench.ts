/*
 * Starts a scripted AI service and an app that uses it, opens a guide of a hundred steps and picks
 * a style by keyboard. A timer planted in the page beforehand records the longest gap between its
 * ticks until the new title has been up for a moment.
 */
import { startScriptedAi } from '#standin/ai/service';
import { recordedSteps } from '../../e2e/support/guides';
import { launchSignedIn } from '../../e2e/support/signed-in';
import { report } from '../support/report';

const STEPS = 100;
const DESCRIPTION = `<p>${'Press the <b>button</b> and wait until the window has closed. '.repeat(4)}</p>`;

/** Runs in the page, since a locator's search would itself count as a pause. */
const WATCH_PAUSES = `void (window.longestPause = new Promise((resolve) => {
  let last = performance.now();
  let longest = 0;
  const title = document.querySelector('[data-guide-section] h1');
  setInterval(() => {
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
    if (title.textContent.startsWith('AI')) setTimeout(() => resolve(longest), 300);
  });
}))`;

/** The page's longest pause from choosing a style until the restyled guide is painted. */
export default async function measure(): Promise<void> {
  // Comes before the app, which is launched with the service's environment.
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
    // The void keeps this call from waiting for the promise, which cannot resolve before the key
    // press below.
    await page.evaluate(WATCH_PAUSES);
    await program.press('Return');
    // Evaluating the property waits for its promise, so this returns once the title starts with AI
    // and another 300 ms have passed.
    const pause = await page.evaluate<number>('window.longestPause');
    report(`longest pause while ${STEPS} steps are restyled`, pause, { limit: 100 });
  } finally {
    await app.stop();
    await ai.close();
  }
}
