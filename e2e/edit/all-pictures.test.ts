/*
 * Checks that a change made in one picture of a guide reaches its other pictures. The pictures are
 * screenshots of one page at known scroll positions, so the place of a blur in each of them
 * follows from the place where it was drawn. The first test blurs a name, leaves the guide at
 * once, then crops many pictures together and cancels that. The second test blurs one of many
 * similar numbers and makes sure that the others stay readable. Both read the result from the
 * stored guide, not from the screen.
 */
import { expect, test } from 'vitest';
import type { Guide } from '#model/guide/guide';
import { startSignedIn } from '../support/fixture';
import { imageEditorOf } from '../support/image-editor';
import { screenshotsOfScrolledPage } from '../support/screenshots';

const size = { width: 1920, height: 1080 };
/**
 * A matcher that can stand inside an expected object: near(842) accepts 839 to 845.
 */
const near = (value: number) => expect.toSatisfy((found: number) => Math.abs(found - value) <= 3);
const name = { x: 600, y: 900, width: 200, height: 36 };
/** The name is out of sight from 1000 pixels on. */
const scrollTops = Array.from({ length: 20 }, (_, index) => (index < 15 ? 58 * index : 80 * index));

function screenshotsOfLongPage(): Promise<Blob[]> {
  // Each line has a number of its own, so no two parts of the page look the same.
  const lines = Array.from(
    { length: 80 },
    (_, row) => `<p>Invoice ${row * 7919} was paid on time.</p>`,
  );
  // The text starts 12 pixels to the right of and 6 below the corner of the rectangle, so the drag
  // encloses it with a margin.
  const html = `<body style="font: 20px sans-serif">${lines.join('')}
    <div style="position: absolute; left: ${name.x + 12}px; top: ${name.y + 6}px">Margaret Okafor</div>`;
  return screenshotsOfScrolledPage(html, scrollTops, size);
}

test('a name is blurred in all screenshots even after the guide is left, and one crop is applied to all and taken back', async () => {
  const steps = (await screenshotsOfLongPage()).map((picture) => ({ title: 'Scroll', picture }));
  const { program, page, openGuide, storedGuide } = await startSignedIn({
    guides: [{ title: 'Invoices', steps }],
  });
  const editFirstPicture = async () => {
    await openGuide('Invoices');
    await program.click(page.getByRole('button', { name: 'Edit image' }).first());
    return imageEditorOf(program, page, size);
  };
  const editor = await editFirstPicture();
  await editor.press('Blur');
  await editor.drag([name.x, name.y], [name.x + name.width, name.y + name.height]);
  await editor.press('Sí');
  await editor.press('Save');
  await editor.closed();
  // Leaves without waiting for the other pictures; the message must still come. The first 15
  // pictures are scrolled by 0 to 812 pixels and show the name, which leaves 14 besides the edited
  // one.
  await program.click(page.getByRole('button', { name: 'Go to home page' }));
  await page
    .getByText('Blur has been applied to 14 additional images.')
    .waitFor({ timeout: 60_000 });

  const blurred = await storedGuide('Invoices');
  // The other places are measured from the stored blur rather than from the drag, so an offset
  // made while drawing is not counted against them.
  const drawn = blurred?.frames[0]?.annotations[0] ?? name;
  // With a blur at 900, the second picture (scrolled by 58) must have it at 842 and the fifteenth
  // (812) at 88. The lists must agree in length, so the empty ones demand that the last five
  // pictures have no blur.
  expect(blurred?.frames.map(({ annotations }) => annotations)).toMatchObject(
    scrollTops.map((top) =>
      top < name.y ? [{ type: 'blur', x: near(drawn.x), y: near(drawn.y - top) }] : [],
    ),
  );

  await editFirstPicture();
  await editor.press('Crop');
  await program.click(page.getByRole('switch', { name: 'Mass crop' }));
  await editor.drag([20, 20], [1000, 700]);
  // Takes step 2 out of the crop. Without it and the picture open in the editor, 18 of the 20 are
  // left.
  await program.click(page.getByRole('checkbox', { name: 'Step 2', exact: true }));
  await editor.press('Apply Crop');
  await page.getByText('Crop applied to 18 images.').waitFor({ timeout: 60_000 });
  const cropped = await storedGuide('Invoices');
  // The size in bytes serves as a fingerprint of the picture. The first one still has its old size
  // too, as its own crop is not saved yet.
  const isUntouched = cropped?.frames.map(
    ({ sourceImage }, index) => sourceImage.size === steps[index]?.picture.size,
  );
  expect(isUntouched).toEqual(scrollTops.map((_, index) => index < 2));

  await editor.press('Cancel');
  const summaryOf = (guide: Guide | null) =>
    guide?.frames.map(({ sourceImage, annotations }) => [sourceImage.size, annotations]);
  // Cancelling must also restore the 18 pictures that are already stored as cropped, with their
  // blurs in the old places.
  await expect
    .poll(async () => summaryOf(await storedGuide('Invoices')), { timeout: 30_000 })
    .toEqual(summaryOf(blurred));
});

test('a number of a list is blurred on all scrolled pages, and no other number', async () => {
  // The sum has eight digits for every row, so the pattern always splits it in 2, 3 and 3. Row 1
  // gives 17654321 and thus "+34 617 654 321".
  const rows = Array.from({ length: 40 }, (_, row) => ({
    top: 60 + 37 * row,
    number: `+34 6${String(10_000_000 + ((row * 7_654_321) % 90_000_000)).replace(/(..)(...)(...)/, '$1 $2 $3')}`,
  }));
  const html = rows.map(
    ({ top, number }) =>
      `<div style="position: absolute; left: 400px; top: ${top}px; font: 15px/18px sans-serif">${number}</div>`,
  );
  // Rows are 37 pixels apart, so scrolling by 37 or 111 puts another number exactly where the
  // blurred one was. A blur that merely kept its place would hide the wrong one.
  const listTops = [0, 75, 37, 111, 150];
  const pictures = await screenshotsOfScrolledPage(html.join(''), listTops, size);
  const { program, page, openGuide, storedGuide } = await startSignedIn({
    guides: [
      { title: 'Customers', steps: pictures.map((picture) => ({ title: 'Scroll', picture })) },
    ],
  });
  await openGuide('Customers');
  await program.click(page.getByRole('button', { name: 'Edit image' }).first());
  const editor = await imageEditorOf(program, page, size);
  // Row 12 starts at 60 + 37 * 12 = 504, so the drag goes from 501 to 525 and stays clear of the
  // rows at 467 and 541.
  const { top = 0 } = rows[12] ?? {};
  await editor.press('Blur');
  await editor.drag([394, top - 3], [526, top + 21]);
  await editor.press('Sí');
  await page
    .getByText('Blur has been applied to 4 additional images.')
    .waitFor({ timeout: 60_000 });
  await editor.press('Save');
  await editor.closed();

  const blursOf = async () =>
    (await storedGuide('Customers'))?.frames.map(({ annotations }) => annotations);
  // Each list must hold exactly one blur, so a second number blurred by mistake fails as well.
  // Scrolled by 150, the blur is expected near 501 - 150 = 351.
  await expect
    .poll(blursOf, { timeout: 30_000 })
    .toEqual(
      listTops.map((scrollTop) => [
        expect.objectContaining({ type: 'blur', x: near(394), y: near(top - 3 - scrollTop) }),
      ]),
    );
});
