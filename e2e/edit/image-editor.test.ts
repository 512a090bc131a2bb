/*
 * Draws on a picture with real mouse and key input and compares three results: the clipboard, the
 * exported file and the picture saved in the guide. Single pixels at known places tell whether a
 * shape or the click mark was drawn into each of them. The stored annotations are checked as well,
 * and must outlive switching the focus of the step on and off.
 */
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { PNG } from 'pngjs';
import { expect, test } from 'vitest';
import { pngPicture, startSignedIn } from '../support/fixture';
import { imageEditorOf } from '../support/image-editor';

/** "r,g,b" of a pixel. */
function colorAt(png: Buffer, x: number, y: number): string {
  const { data, width } = PNG.sync.read(png);
  // Decoded pixels take four bytes each, row after row. In a picture 1920 wide, the pixel at 400,
  // 600 starts at 4 * (600 * 1920 + 400) = 4609600. The fourth byte, the opacity, is left out.
  const start = 4 * (y * width + x);
  return data.subarray(start, start + 3).join();
}

const RED = '239,68,68';
const MARKER_GREEN = '74,222,128';
const size = { width: 1920, height: 1080 };

test('a picture is drawn on, copied, exported and saved; only the saved one lacks the click mark', async () => {
  const step = { title: 'Click', picture: pngPicture(size), clickPoint: { x: 0.5, y: 0.25 } };
  const { program, page, openGuide, storedGuide } = await startSignedIn({
    guides: [{ title: 'Invoices', steps: [step] }],
  });
  await openGuide('Invoices');
  await program.click(page.getByRole('button', { name: 'Edit image' }));
  const editor = await imageEditorOf(program, page, size);

  await editor.press('Rectangle');
  await editor.drag([200, 600], [400, 700], [600, 900]);
  // Released over the tools, and undone.
  await editor.drag([400, 750], [-150, 750]);
  // The undone shape must leave no trace: the stored list below has room for one rectangle only.
  await program.press('ctrl+z');
  await editor.press('Text');
  await editor.drag([1200, 800]);
  await program.type('Pay here');

  const copied = join(program.userData, 'copied.png');
  await editor.press('Copy image');
  // The icon tells that copying is done; read earlier, the clipboard could still be without the
  // picture.
  await editor.button('Copy image').getByText('check_circle').waitFor();
  // The path is handed to the shell as an argument, so its characters need no quoting.
  await program.run('sh', '-c', 'xclip -o -selection clipboard -t image/png > "$0"', copied);
  const exported = join(program.userData, 'exported.png');
  await editor.press('Export Image to Disk');
  const chooser = await program.dialog();
  expect(chooser.path).toMatch(/edited - image - \d+\.png$/);
  await chooser.answer(exported);
  await expect.poll(() => existsSync(exported)).toBe(true);

  await editor.press('Save');
  await editor.closed();
  const guide = await storedGuide('Invoices');
  // A precision of -1 allows a difference of less than 5 pixels.
  const near = (value: number) => expect.closeTo(value, -1);
  // The click lies at 0.5 * 1920 = 960 and 0.25 * 1080 = 270. The mark is stored by its corner, 45
  // pixels to the left and above.
  expect(guide?.frames[0]?.annotations).toMatchObject([
    { type: 'clickPoint', x: 915, y: 225 },
    { type: 'rectangle', x: near(200), y: near(600), width: near(400), height: near(300) },
    { type: 'text', text: 'Pay here' },
  ]);
  expect(guide).toMatchObject({ history: [], steps: [{ clickPoint: step.clickPoint }] });

  const saved = Buffer.from(await new Response(guide?.renderedFrames[0]).arrayBuffer());
  const pictures = [readFileSync(copied), readFileSync(exported), saved];
  // Halfway along the upper edge of the rectangle, which runs from 200 to 600 at a height of 600.
  expect(pictures.map((png) => colorAt(png, 400, 600))).toEqual([RED, RED, RED]);
  // The topmost point of the click mark, 45 pixels above the click itself.
  expect(pictures.map((png) => colorAt(png, 960, 225) === MARKER_GREEN)).toEqual([
    true,
    true,
    false,
  ]);

  // The focus button of the step, both ways.
  for (const [name, isFocused] of [
    ['Apply focus', true],
    ['Remove focus', false],
  ] as const) {
    // The button changes its name with the state, so the second round finds it only after the
    // first has taken effect.
    await program.click(page.getByRole('button', { name }));
    await expect
      .poll(async () => (await storedGuide('Invoices'))?.frames[0]?.isFocused)
      .toBe(isFocused);
  }
  expect((await storedGuide('Invoices'))?.frames[0]?.annotations).toEqual(
    guide?.frames[0]?.annotations,
  );
});
