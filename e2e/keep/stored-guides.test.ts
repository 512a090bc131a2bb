/*
 * Opens a stored guide, renames it, and compares the picture in storage byte for byte with the one
 * it was seeded with.
 */
import { expect, test } from 'vitest';
import { pngPicture, startSignedIn } from '../support/fixture';

test('a stored guide opens with its picture, and keeps it when renamed', async () => {
  const picture = pngPicture({ width: 640, height: 480 });
  const { program, page, openGuide, storedGuide } = await startSignedIn({
    guides: [{ title: 'Scan a page' }, { title: 'Print', steps: [{ title: 'Click', picture }] }],
  });
  await openGuide('Print');
  // The width of 640 picks out this picture, and is only reported once the image has been decoded.
  await page.waitForFunction(() => [...document.images].some((img) => img.naturalWidth === 640));

  await program.click(page.getByTitle('Edit title'));
  // The cursor goes to the end so that the text extends "Print" to "Print a page".
  await program.press('End');
  await program.type(' a page');
  await program.click(page.getByRole('button', { name: 'Back to Library' }));

  await expect.poll(async () => (await storedGuide('guide_2'))?.title).toBe('Print a page');
  const stored = await storedGuide('Print a page');
  // A missing guide or frame gives undefined here, which does not equal the bytes.
  expect(await stored?.renderedFrames[0]?.arrayBuffer()).toEqual(await picture.arrayBuffer());
});
