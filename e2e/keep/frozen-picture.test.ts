/*
 * Seeds a guide with an SVG that is tiny as text but enormous to draw, then works the library's
 * menus with real input. If the page froze, the clicks would get no response and the deletion
 * would not reach storage.
 */
import { expect, test } from 'vitest';
import { startSignedIn } from '../support/fixture';

/** Each group shows the one before it ten times, which makes a hundred million rectangles. */
function svgThatNeverEnds(): Blob {
  // Level 0 makes g1 from ten uses of g0 and level 7 makes g8, so the `#g8` drawn at the end has
  // to follow the length.
  const groups = Array.from(
    { length: 8 },
    (_, level) => `<g id="g${level + 1}">${`<use href="#g${level}"/>`.repeat(10)}</g>`,
  );
  const defs = `<defs><rect id="g0" width="9" height="9"/>${groups.join('')}</defs>`;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="90" height="90">${defs}<use href="#g8"/></svg>`;
  return new Blob([svg], { type: 'image/svg+xml' });
}

test('a stored guide whose picture would freeze the page leaves the library usable, and can be deleted', async () => {
  const { program, page, storedGuide } = await startSignedIn({
    guides: [{ title: 'Trap', steps: [{ title: 'Look', picture: svgThatNeverEnds() }] }],
  });
  await program.click(page.getByRole('button', { name: 'Options', exact: true }));
  await program.click(page.getByRole('menuitemcheckbox', { name: 'Show Thumbnails' }));
  await program.press('Escape');
  const row = page.getByRole('listitem').filter({ hasText: 'Trap' });
  await program.click(row.getByRole('button', { name: 'Actions' }));
  await program.click(page.getByRole('menuitem', { name: 'Delete' }));
  // Deleting sets a date on the stored guide. A guide missing from storage gives undefined, which
  // does not pass.
  await expect.poll(async () => (await storedGuide('guide_1'))?.deletedAt).toBeDefined();
});
