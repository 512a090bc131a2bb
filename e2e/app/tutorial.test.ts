/*
 * Follows the tutorial as a new user: registration, a template, the recording of one click in
 * another window, and the export to PDF. Each step waits for its card before acting, because the
 * click is what brings up the next card. The text of the finished PDF shows that the recorded
 * click came through the whole chain.
 */
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { Fields } from '../support/fields';
import { startSignedOut } from '../support/fixture';
import { pdfPages } from '../support/pdf';
import { submitRegistration } from '../support/person';
import { clickAsPerson, pressFinish, waitForSteps } from '../support/recorder';

/**
 * The place is fixed so that the click can be computed: the button covers 200 to 400 across and
 * 100 to 156 down.
 */
const printButton =
  '<button style="position: fixed; left: 200px; top: 100px; width: 200px; height: 56px; font: 18px sans-serif">Print</button>';

test('the tutorial leads a new user from registering to a PDF', async () => {
  const { program, page } = await startSignedOut();
  const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
  const waitForCard = (text: string) => page.getByRole('status').getByText(text).waitFor();
  async function follow(text: string, buttonName: string) {
    await waitForCard(text);
    await program.click(button(buttonName));
  }
  await submitRegistration(program, page, 'Ann', 'ann@firm.example');
  await follow('In this short tutorial', "Let's start");
  await follow("Click 'Settings'", 'Settings');
  await waitForCard("Click 'Create'");
  await program.click(page.locator('#tutorial-create-template-btn'));
  // Until the new template shows, a card in the middle of the window stands in, with a "Next" of its own.
  await waitForCard('Choose the main color');
  await program.click(page.locator('[data-side]').getByRole('button', { name: 'Next' }));
  await follow("Press 'Back'", 'Back');
  await follow("Click '+ New'", 'New');

  // A click beside the target only asks, and leaves the menu open.
  await waitForCard("Choose 'Record Screen'");
  const beside = await program.placeOf(page.locator('#tutorial-record-screen'));
  // Fifty pixels above the middle of the entry, so the click misses it on purpose.
  await program.clickAt(beside.x, beside.y - 50);
  await program.click(button('Continue'));
  await program.click(page.locator('#tutorial-record-screen'));

  await waitForCard('Choose the screen');
  const fields = await Fields.open(program.display, printButton);
  // Registered right after opening, so the window is closed even if a later step fails.
  onTestFinished(fields.close);
  // Brings the program back to the front. The clicks are made on the screen, and would otherwise
  // land on the window just opened.
  await program.run('wmctrl', '-a', 'VELDO');
  await program.click(page.locator('[data-source^="screen:"]'));
  const recorder = await program.page('view=recorder');
  await recorder.getByText('Now do the process').waitFor();
  await recorder.getByRole('button', { name: 'Finish', disabled: false }).waitFor();
  await fields.waitUntilShown(0, false);
  // The offset of 300 and 134 falls inside the "Print" button, whose name the PDF must mention at
  // the end.
  await clickAsPerson(program, { x: fields.area.x + 300, y: fields.area.y + 134 });
  // The click has to be recorded as a step before the recording is finished, or the guide could
  // end up without it.
  await waitForSteps(recorder, 1);
  await pressFinish(program);

  await follow('Your guide is ready', 'Export');
  await follow("Choose 'PDF'", 'PDF');
  const folder = join(program.userData, 'exports');
  mkdirSync(folder);
  await (await program.dialog()).answer(folder);
  // Making the PDF takes a while, so this waits until exactly one file has been handed to the
  // system, and that file is then read.
  await expect.poll(() => program.opened()).toHaveLength(1);
  const [pdf = ''] = await program.opened();
  expect((await pdfPages(pdf)).join('\n')).toContain('Click “Print”');

  await follow('You have created your first guide', 'Ask the AI Assistant about your guides');
  await page.locator('.tutorial').waitFor({ state: 'detached' });
});
