/*
 * Drives the library with a real pointer and keyboard, and checks the outcome in storage as well
 * as on the screen. The first test takes one guide through filing, renaming, copying and deletion,
 * comparing hashes of its media after the changes. The second scrolls a list of 250 guides, edits
 * one deep inside it, searches, and restarts the program to see which view settings come back. The
 * steps within a test build on each other, so their order matters.
 */
import { createHash } from 'node:crypto';
import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import type { Guide } from '#model/guide/guide';
import { recordedSteps, startSignedIn, waitForView } from '../support/fixture';

/**
 * The hashes come in a fixed order, rendered frames first and then videos, so two lists can be
 * compared directly. A null guide gives an empty list.
 */
async function mediaHashes(guide: Guide | null): Promise<string[]> {
  const videos = guide?.videoFiles?.filter((video) => video instanceof File) ?? [];
  const hash = async (blob: Blob) =>
    createHash('sha256')
      .update(await blob.bytes())
      .digest('hex');
  return Promise.all([...(guide?.renderedFrames ?? []), ...videos].map(hash));
}

test('a guide is filed by dragging, renamed, copied and deleted, and never loses its media', async () => {
  const { program, page, storedGuide } = await startSignedIn({
    folders: [{ id: 'work', name: 'Work' }],
    guides: [
      {
        title: 'Print',
        steps: recordedSteps(2),
        videoFiles: [new File(['video'], 'a.webm', { type: 'video/webm' })],
      },
      { title: 'Scan', tags: ['paper'] },
    ],
  });
  const media = await mediaHashes(await storedGuide('guide_1'));
  // Two recorded steps and one video make three. An empty list here would let the later
  // comparisons pass without any media.
  expect(media).toHaveLength(3);
  // Polls until the fields have arrived, and only then reads the guide again to compare its media.
  const expectStored = async (id: string, fields: object) => {
    await expect.poll(() => storedGuide(id)).toMatchObject(fields);
    expect(await mediaHashes(await storedGuide(id))).toEqual(media);
  };
  const entry = (name: string) => page.getByRole('navigation').getByRole('button', { name });
  const row = page.getByRole('listitem').filter({ has: page.locator('#guide_1') });
  let drags = 0;
  const dragTo = async (target: Locator) => {
    const from = await program.placeOf(row.locator('#guide_1'));
    // Four drags start at offsets of 0, 20, 40 and 60 pixels within the row.
    const to = await program.placeOf(target);
    // A second press at the same place soon after the first is a double click, which starts no drag.
    const x = from.x + 20 * drags++;
    await program.run('xdotool', 'mousemove', `${x}`, `${from.y}`, 'mousedown', '1');
    // A release before the page has accepted the drag drops nothing, so move until the target lights up.
    let moves = 0;
    await expect
      .poll(async () => {
        // The remainder shifts the pointer by 0 to 9 pixels, so that successive tries are real
        // movements and not repeats of one position.
        await program.run('xdotool', 'mousemove', `${to.x + (moves++ % 10)}`, `${to.y}`);
        return target.getAttribute('class');
      })
      .toContain('ring-2');
    await program.run('xdotool', 'mousemove', `${to.x}`, `${to.y}`, 'mouseup', '1');
  };
  const choose = async (menu: string, item: string) => {
    await program.click(row.getByRole('button', { name: menu }));
    await program.click(page.getByRole('menuitem', { name: item }));
  };

  await dragTo(entry('Work'));
  await expectStored('guide_1', { folderId: 'work' });
  await dragTo(entry('Favorites'));
  await expectStored('guide_1', { isFavorite: true });
  await program.click(entry('Tags'));
  await dragTo(entry('paper'));
  // The tag to drop on exists because the second guide carries it.
  await expectStored('guide_1', { tags: ['paper'] });

  await choose('Actions', 'Rename');
  await page.getByRole('dialog').waitFor();
  await program.press('End');
  // The trailing space must be gone from the stored title, and the line break confirms the dialog.
  await program.type(' it \n');
  await expectStored('guide_1', { title: 'Print it' });
  await choose('Actions', 'Duplicate');
  await page.locator('.highlight-animation', { hasText: 'Copy of Print it' }).waitFor();

  await dragTo(entry('Trash'));
  await expectStored('guide_1', { deletedAt: expect.any(String) });
  await program.click(entry('Trash'));
  await choose('Menu', 'Delete permanently');
  await program.click(
    page.getByRole('alertdialog').getByRole('button', { name: 'Delete permanently' }),
  );
  await expect.poll(() => storedGuide('guide_1')).toBeNull();
  // The original is gone from storage by now, so matching hashes show that the copy does not
  // depend on it for its media. The copy also kept the folder.
  await expectStored('Copy of Print it', { folderId: 'work' });
});

test('a long library pages, returns to its place, is searched, and keeps its view after a restart', async () => {
  const { program, page, person, openGuide, restart } = await startSignedIn({
    guides: Array.from({ length: 250 }, (_, index) => ({ title: `Guide ${index + 1}` })),
  });
  const rows = page.getByRole('list', { name: 'All guides' }).locator('li');
  // Only the first 100 of the 250 guides are listed until the list is scrolled.
  await expect.poll(() => rows.count()).toBe(100);
  const { x, y } = await program.placeOf(rows.first());
  // Button 5 is the wheel turned down. The pointer is first put 200 pixels below the first row's
  // place, so that the list receives the turns.
  const turnWheel = [
    'mousemove',
    `${x}`,
    `${y + 200}`,
    'click',
    '--repeat',
    '40',
    '--delay',
    '2',
    '5',
  ];
  // One burst of 40 turns may not load all the rows, so it is repeated until they are there.
  while ((await rows.count()) < 250) await program.run('xdotool', ...turnWheel);

  // The edited guide moves to the top of the list; the one below it stays where it was.
  const neighbour = page.locator('#guide_181');
  await neighbour.evaluate((element) => element.scrollIntoView({ block: 'center' }));
  const place = await program.placeOf(neighbour);
  const top = () =>
    neighbour.evaluate((element) => Math.round(element.getBoundingClientRect().top));
  const topBefore = await top();
  await openGuide('Guide 180');
  await program.click(page.getByTitle('Edit title'));
  await program.type('!');
  await program.click(page.getByRole('button', { name: 'Back to Library' }));
  await waitForView(page, 'library');
  await expect.poll(() => rows.first().textContent()).toContain('!');
  // A precision of -1 allows a difference of less than 5 pixels. One row leaves from above the
  // neighbour and one enters at the top, so its place holds only if the scroll position is
  // restored.
  await expect.poll(top).toBeCloseTo(topBefore, -1);
  expect((await program.placeOf(neighbour)).y).toBeCloseTo(place.y, -1);

  await program.click(page.getByPlaceholder('Search guides...'));
  await program.type('DE 25');
  // The search ignores case and matches inside words: "DE 25" is found in "Guide 25" and "Guide
  // 250".
  await expect.poll(() => rows.locator('h2').allTextContents()).toEqual(['Guide 25', 'Guide 250']);

  for (const name of ['Cards', 'Change sort direction', 'Ocultar barra lateral']) {
    await program.click(page.getByRole('button', { name }));
  }
  // The setting must have reached the person's document before the restart, or the new start could
  // read the old value.
  await expect.poll(() => person.read()).toMatchObject({ isSidebarVisible: false });
  const again = await restart();
  await again.getByRole('button', { name: 'Cards', pressed: true }).waitFor();
  await again.getByRole('button', { name: 'Mostrar barra lateral' }).waitFor();
  // Guide 250 was last before the sort direction changed, so finding it first shows that the
  // direction was kept.
  expect(await again.locator('main li h2').first().textContent()).toBe('Guide 250');
});
