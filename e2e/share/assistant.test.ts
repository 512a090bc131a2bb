import { expect, onTestFinished, test } from 'vitest';
import { startScriptedAi } from '#standin/ai/service';
import { recordedSteps, startSignedIn, waitForView } from '../support/fixture';

test('the assistant answers, is stopped, fails, opens a guide and writes one', async () => {
  const ai = await startScriptedAi();
  onTestFinished(ai.close);
  const description = '<p>Text<img alt="a > b" src="data:image/png;base64,AAAA"></p>';
  const { program, page } = await startSignedIn({
    env: ai.env,
    guides: [
      {
        title: 'Invoices',
        description,
        steps: [...recordedSteps(1), { title: 'Pay', description }],
      },
    ],
  });
  const panel = page.getByRole('dialog', { name: 'AI Assistant' });
  const answers = panel.getByRole('article');
  const press = (name: string) =>
    program.click(page.getByRole('button', { name, exact: true }).last());
  async function askQuestion(text: string) {
    await panel.locator('input:focus').waitFor();
    await program.type(`${text}\n`);
  }

  ai.script('slow', { times: 1 });
  await page.getByPlaceholder('Search guides...').fill(' refund ');
  await press('ask the AI Assistant');
  await answers.getByText('AI answer to').waitFor();
  expect(ai.requests[0]?.payload).toMatchObject({
    query: 'Search in my guides "refund"',
    guides: [{ description: '<p>Text</p>', steps: [{}, { description: '<p>Text</p>' }] }],
    currentGuide: null,
  });
  await press('Stop');
  await expect.poll(() => ai.requests[0]?.isAborted).toBe(true);

  ai.script('drop', { times: 1 });
  await askQuestion('second');
  await panel.getByRole('alert').waitFor();
  await askQuestion('third');
  ai.release();
  await answers.getByRole('button', { name: 'Invoices' }).waitFor();
  const expected = ['AI answer to ', 'AI answer to ', 'AI answer to “third”: open the menu. '];
  expect((await answers.locator('.prose').allTextContents()).slice(1)).toEqual(expected);

  await press('Invoices');
  await waitForView(page, 'viewer');
  await panel.waitFor({ state: 'hidden' });
  await program.press('ctrl+a');
  await answers.getByText('third').waitFor();
  await press('Summarize this document...');
  await answers.getByText('Summarize this document').waitFor();
  expect(ai.requests.at(-1)?.payload).toMatchObject({ currentGuide: { title: 'Invoices' } });

  ai.script(413, { action: 'generateStepsFromPrompt', times: 1 });
  await press('Create Document');
  await press('Create');
  await page.getByRole('alert').filter({ hasText: 'Error:' }).first().waitFor();
  await press('Create Document');
  await press('Create');
  await page.getByText('AI step 1').first().waitFor();
  await panel.waitFor({ state: 'hidden' });
});
