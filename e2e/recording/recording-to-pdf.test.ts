import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { Fields } from '../support/fields';
import { startSignedOut } from '../support/fixture';
import { imageEditorOf } from '../support/image-editor';
import { pdfPages, poppler } from '../support/pdf';
import { registerByKeyboard } from '../support/person';
import { clickAsPerson, finishRecording, startRecording, waitForSteps } from '../support/recorder';

const screen = { width: 1920, height: 1080 };
const buttons = [
  { label: 'Open', x: 200, y: 100 },
  { label: 'Print', x: 800, y: 100 },
];
const buttonSize = { width: 200, height: 56 };
/** A black and white pattern in the place of a secret: a blur turns it grey. */
const secret = { x: 400, y: 400, width: 400, height: 200 };

function placed(tag: string, box: typeof secret, style: string, text = ''): string {
  const place = `left: ${box.x}px; top: ${box.y}px; width: ${box.width}px; height: ${box.height}px`;
  return `<${tag} style="position: fixed; ${place}; ${style}">${text}</${tag}>`;
}

const overlay = [
  ...buttons.map(({ label, ...at }) =>
    placed('button', { ...at, ...buttonSize }, 'font: 18px sans-serif', label),
  ),
  placed('div', secret, 'background: repeating-linear-gradient(black 0 6px, white 6px 12px)'),
].join('');

test('a new user records a task, edits its guide and finds it in a PDF', async () => {
  const { program, page } = await startSignedOut();
  const press = (name: string) =>
    program.click(page.getByRole('button', { name, exact: true }).first());
  await registerByKeyboard(program, page, 'Ann', 'ann@firm.example');

  const fields = await Fields.open(program.display, overlay);
  onTestFinished(fields.close);
  const { area } = fields;
  const recorder = await startRecording(program, 'screen:', ['Artificial Intelligence']);
  await fields.waitUntilShown(0, false);
  for (const [index, { x, y }] of buttons.entries()) {
    // At the foot of the label, which the pointer would otherwise cover.
    const place = { x: x + buttonSize.width / 2, y: y + buttonSize.height / 2 + 6 };
    await clickAsPerson(program, { x: area.x + place.x, y: area.y + place.y });
    await waitForSteps(recorder, index + 1);
  }
  await finishRecording(program);
  await page.getByText('Click “Print”').first().waitFor();

  await press('Edit image');
  const editor = await imageEditorOf(program, page, screen);
  const [left, top] = [area.x + secret.x, area.y + secret.y];
  await editor.press('Blur');
  await editor.drag([left, top], [left + secret.width, top + secret.height]);
  await editor.press('Save');
  await editor.closed();

  // The box stays open: the export saves it.
  await press('Edit step');
  await program.press('ctrl+a');
  await program.type('Open the yearly report');

  const folder = join(program.userData, 'exports');
  mkdirSync(folder);
  await press('Export');
  await press('PDF');
  await (await program.dialog()).answer(folder);
  await expect.poll(() => program.opened()).toHaveLength(1);
  const [pdf = ''] = await program.opened();

  const text = (await pdfPages(pdf)).join('\n');
  expect(text).toMatch(/1\. Open the yearly report\n[^]*2\. Click “Print”/);
  await poppler('pdfimages', '-j', pdf, join(folder, 'step'));
  const contrastIn = async (picture: string) => {
    const crop = `200x100+${left + 100}+${top + 50}`;
    const resize = ['-resize', `${screen.width}x${screen.height}!`];
    const measure = ['-crop', crop, '-format', '%[fx:standard_deviation]', 'info:'];
    return Number(await program.run('convert', join(folder, picture), ...resize, ...measure));
  };
  expect(await contrastIn('step-000.jpg')).toBeLessThan(0.05);
  expect(await contrastIn('step-001.jpg')).toBeGreaterThan(0.3);
});
