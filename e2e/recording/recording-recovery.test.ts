import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { startScriptedAi } from '#standin/ai/service';
import { startSignedIn } from '../support/fixture';
import { clickAsPerson, pressFinish, startRecording, waitForSteps } from '../support/recorder';
import { waitForView } from '../support/views';

/** The recordings on disk that have no guide yet. */
function countCopies(page: Page): Promise<number> {
  return page.evaluate(
    () =>
      new Promise<number>((resolve, reject) => {
        const opening = indexedDB.open('veldo-recordings');
        opening.addEventListener('error', () => reject(opening.error));
        // Only the program may create it.
        opening.addEventListener('upgradeneeded', () => opening.transaction?.abort());
        opening.addEventListener('success', () => {
          const database = opening.result;
          const counting = database.transaction('recordings').objectStore('recordings').count();
          counting.addEventListener('success', () => {
            database.close();
            resolve(counting.result);
          });
        });
      }),
  );
}

test('a recording that waits for its guide survives a crash, and becomes one afterwards', async () => {
  const ai = await startScriptedAi();
  onTestFinished(ai.close);
  ai.script('slow', { action: 'generateGuideChunk' });
  const { program, page, restart, storedGuide } = await startSignedIn({ env: ai.env });
  const recorder = await startRecording(program, 'screen:', ['Artificial Intelligence']);
  await clickAsPerson(program, { x: 300, y: 300 });
  await waitForSteps(recorder, 1);
  await pressFinish(program);
  await waitForView(page, 'generating');
  await expect.poll(() => countCopies(page)).toBe(1);

  const restarted = await restart();
  ai.reset();
  await restarted.getByText('A recording was recovered').waitFor();
  await program.click(restarted.getByRole('button', { name: 'Notifications' }));
  await program.click(restarted.getByRole('button', { name: 'Retry' }));
  const guide = await waitForView(restarted, 'viewer');
  await guide.getByText('AI step 1').first().waitFor();
  await expect.poll(() => countCopies(restarted)).toBe(0);
  const video = (await storedGuide('AI guide'))?.videoFiles?.[0];
  expect(video).toMatchObject({ name: expect.stringMatching(/^recording-.*webm$/) });
});
