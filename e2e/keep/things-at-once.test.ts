/*
 * Holds three background jobs at the AI service while their owner is shut out and somebody else
 * signs in. The setup starts a generation, a publication and an export, and counts requests to be
 * sure that each one is waiting before the next begins. The test then adds an unfinished drawing,
 * disables the account, registers a second user and only then releases the answers. The results
 * must stay hidden from that user and reach the owner at the next sign-in.
 */
import { expect, onTestFinished, test } from 'vitest';
import { startScriptedAi } from '#standin/ai/service';
import { Fields } from '../support/fields';
import { logOut, pngPicture, startSignedIn, waitForView } from '../support/fixture';
import { pressIn } from '../support/google';
import { imageEditorOf } from '../support/image-editor';
import { registerByKeyboard } from '../support/person';
import { chooseTarget } from '../support/publishing';
import { clickAsPerson, pressFinish, startRecording, waitForSteps } from '../support/recorder';

/**
 * The picture and the image editor helper share this size, so they change together.
 */
const size = { width: 1920, height: 1080 };

/** Leaves "Invoices" open while a generation, a publication and an export all wait for the AI service. */
async function startThreeJobs() {
  const ai = await startScriptedAi();
  onTestFinished(ai.close);
  // This has to be set before the first job, so that all three requests are held until `release`.
  ai.script('slow', { times: 3 });
  const signedIn = await startSignedIn({
    env: ai.env,
    user: { canPublishToKB: true, canCreateKBCategories: true },
    guides: [
      {
        title: 'Invoices',
        language: 'en-GB',
        steps: [{ title: 'Pay', picture: pngPicture(size) }],
      },
    ],
  });
  const { program, page } = signedIn;
  const press = pressIn(program, page);
  // The count is a running total over the jobs, not a number for each one.
  const waitForRequests = (count: number) => expect.poll(() => ai.requests).toHaveLength(count);

  const fields = await Fields.open(program.display, '');
  // Registered so that a failure also closes the window. When all goes well it is closed earlier,
  // and this is a second call.
  onTestFinished(fields.close);
  const recorder = await startRecording(program, 'screen:', ['Artificial Intelligence']);
  await fields.waitUntilShown(0, false);
  await clickAsPerson(program, { x: fields.area.x + 200, y: fields.area.y + 200 });
  // The click must have become a step before the recording ends, or the generation would lack it.
  await waitForSteps(recorder, 1);
  await pressFinish(program);
  await waitForRequests(1);
  await fields.close();
  await press('Continue in background');

  await signedIn.openGuide('Invoices');
  await chooseTarget(program, page, 'Knowledge Base');
  await page.getByRole('dialog').getByRole('button', { name: 'Publish' }).waitFor();
  await press('Publish');
  await waitForRequests(2);
  await press('Close');

  await press('Export');
  // The guide is in British English, so adding French makes the export ask the AI service for a
  // translation.
  await program.click(page.locator('button.select', { hasText: 'English (UK)' }));
  await program.click(page.getByRole('menuitemcheckbox', { name: 'Français' }));
  await program.click(page.locator('#tutorial-export-pdf'));
  await (await program.dialog()).answer(program.userData);
  await waitForRequests(3);
  await press('Continue in background');
  // The dialog must be gone before the caller clicks on the page beneath it.
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  return { ...signedIn, ai, press };
}

test('three jobs and a drawing outlast a forced sign-out, and the next user gets none of them', async () => {
  const { program, page, person, storedGuide, ai, press } = await startThreeJobs();
  await press('Edit image');
  const editor = await imageEditorOf(program, page, size);
  await editor.press('Rectangle');
  await editor.drag([200, 600], [400, 700], [600, 900]);

  await program.closeWindow();
  // The `s` flag lets the dots cross line breaks, so the three phrases may stand in separate
  // paragraphs, but in this order.
  const losses = /close the application.*image editor.*left unfinished/s;
  await page.getByRole('alertdialog').getByText(losses).waitFor();
  await press('No');

  await person.change({ isDisabled: true });
  await waitForView(page, 'auth');
  // The rectangle was never confirmed in the editor, yet it must be in storage after the forced
  // sign-out.
  await expect
    .poll(async () => (await storedGuide('Invoices'))?.frames[0]?.annotations)
    .toMatchObject([{ type: 'rectangle' }]);
  await registerByKeyboard(program, page, 'Ben', 'ben@firm.example');
  // Releasing only now makes the three jobs finish while Ben is signed in.
  ai.release();
  // The new guide must belong to the person who recorded it. Waiting for it also gives the checks
  // below something to catch, since `count` does not wait.
  await expect.poll(() => storedGuide('AI guide')).toMatchObject({ userId: person.uid });
  await press('Notifications');
  await page.getByText('You have no notifications.').waitFor();
  await program.press('Escape');
  expect(await page.getByText(/AI guide|Invoices/).count()).toBe(0);
  await logOut(program, page);
  await waitForView(page, 'auth');
  // The exported file must not have been opened during the other user's session.
  expect(await program.opened()).toEqual([]);

  await person.change({ isDisabled: false });
  await person.signIn();
  // Exactly one file may be opened, so a repeated export would fail here.
  await expect.poll(() => program.opened()).toEqual([expect.stringMatching(/\.pdf$/)]);
  await expect.poll(() => storedGuide('Invoices')).toMatchObject({ isPublishedToKB: true });
  await page.getByText('AI guide', { exact: true }).waitFor();
});
