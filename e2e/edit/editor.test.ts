/*
 * Edits guides with real keys, drags, file dialogs and drops, and checks both the page and the
 * stored guide. The first test opens a guide file that contains scripts, changes it in several
 * ways and restarts the program to see what was kept. The second replaces the host of video
 * thumbnails by a local server that misbehaves in chosen ways. Files that the program reads are
 * written to temporary folders which go away with the test.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { dragAndDrop } from '../support/drag-and-drop';
import { pngPicture, startSignedIn } from '../support/fixture';

/**
 * Each call makes a folder of its own, so equal names cannot collide and the file keeps the exact
 * name asked for. Call it only while a test runs, because the removal is tied to the end of that
 * test.
 */
function temporaryFile(name: string, content: string | Uint8Array): string {
  const folder = mkdtempSync(join(tmpdir(), 'veldo-editor-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  writeFileSync(join(folder, name), content);
  return join(folder, name);
}

test('a guide file with scripts is opened, edited and dragged, and keeps all of it as one new version', async () => {
  // Two ways to run code: a script element, and an image whose source cannot be loaded, which
  // fires its error handler. Both set the same variable, which is read after the editing.
  const hostile = '<script>window.hacked = 1</script><img src="x" onerror="window.hacked = 1">';
  const guide = sampleGuide({
    title: 'By hand',
    description: `About${hostile}`,
    steps: [
      {
        id: 'a',
        title: 'First',
        description: `<a href="https://example.com/help">Help</a>${hostile}`,
      },
      { id: 'b', title: 'Second', description: '' },
      { id: 'c', title: 'Third', description: '' },
    ],
  });
  const { program, page, storedGuide, restart, openGuide } = await startSignedIn();
  // The second copy gets the path, yet the guide must show up in the page of the first one, where
  // the link is clicked next.
  await program.startSecondCopy([
    temporaryFile('hand.veld', JSON.stringify({ guides: [guide], folders: [] })),
  ]);
  await program.click(page.getByRole('link', { name: 'Help' }));
  await expect.poll(() => program.opened()).toEqual(['https://example.com/help']);
  // The versions are counted before the first edit, for the comparison at the very end.
  const { history = [] } = (await storedGuide('By hand')) ?? {};

  await program.click(page.getByRole('heading', { name: 'Second' }));
  await program.type(' step');
  await program.press('Return');
  await page.getByRole('heading', { name: 'Second step' }).waitFor();

  const handle = (index: number) => program.placeOf(page.getByTitle('Drag to reorder').nth(index));
  // All three places are measured before anything moves. The first drag swaps only the first two
  // steps, so the place of the third is still used afterwards.
  const [first, second, third] = [await handle(0), await handle(1), await handle(2)];
  await dragAndDrop(program, page, first, second);
  await expect
    .poll(() => page.locator('article h2').allInnerTexts())
    .toEqual(['Second step', 'First', 'Third']);
  // To the left, which ends outside the card.
  await dragAndDrop(program, page, third, { ...third, x: third.x - 70 });
  // The third step, dragged to the left, is now numbered as a sub-step of the second.
  await page.getByRole('button', { name: '2.1' }).waitFor();

  const picture = temporaryFile('shot.png', new Uint8Array(await pngPicture().arrayBuffer()));
  await program.click(page.getByRole('button', { name: 'Add Image' }).first());
  await program.click(page.getByRole('button', { name: 'Upload Image' }));
  await (await program.dialog()).answer([picture]);
  await page.getByAltText('Screenshot for step').waitFor();
  await program.press('ctrl+b');
  const dropZone = page.getByText('Drag and drop an image');
  await program.drop(dropZone, picture);
  await dropZone.waitFor({ state: 'detached' });
  // Passed as a string, as the variable is unknown to the type checker. By now the texts have been
  // shown, edited around and dragged.
  expect(await page.evaluate('window.hacked')).toBeUndefined();
  await program.click(page.getByRole('button', { name: 'Back to Library' }).last());
  // Waits until the uploaded and the dropped picture are both stored; a restart before that could
  // lose one.
  await expect.poll(async () => (await storedGuide('By hand'))?.frames.length).toBe(2);

  const restarted = await restart();
  await openGuide('By hand');
  expect(await restarted.locator('article .number').allTextContents()).toEqual([
    '1',
    '2',
    '2.1',
    '3',
  ]);
  expect(await restarted.locator('article h2').allTextContents()).toEqual([
    'Second step',
    'First',
    'Third',
    'New Step',
  ]);
  // However many edits were made, the history may grow by one entry only.
  expect((await storedGuide('By hand'))?.history).toHaveLength(history.length + 1);
});

test('a YouTube step takes its thumbnail only if the host answers with a picture', async () => {
  const picture = new Uint8Array(await pngPicture({ width: 320, height: 180 }).arrayBuffer());
  // A web page instead of a picture, a connection cut without an answer, and a picture sent with
  // status 404. The last one must be accepted, so the content decides and not the status. A path
  // that is not listed gets no answer at all.
  const answers: Record<string, RequestListener> = {
    '/vi/error-page-/maxresdefault.jpg': (_request, response) => response.end('<html>Sorry</html>'),
    '/vi/no-answer--/maxresdefault.jpg': (request) => request.socket.destroy(),
    '/vi/placeholder/maxresdefault.jpg': (_request, response) =>
      response.writeHead(404).end(picture),
  };
  const server = createServer((request, response) =>
    answers[request.url ?? '']?.(request, response),
  );
  // Port 0 lets the system pick a free one, so the address can only be put together after the
  // server listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  // Closing alone would wait for connections that the program keeps open, so these are ended too.
  onTestFinished(() => void server.close().closeAllConnections());
  const thumbnails = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const YOUTUBE_HOSTS = { thumbnails, site: 'https://www.tube.example' };
  const { program, page, openGuide } = await startSignedIn({
    guides: [{ title: 'Video' }],
    env: { VELDO_SETTINGS: temporaryFile('settings.json', JSON.stringify({ YOUTUBE_HOSTS })) },
  });
  await openGuide('Video');
  await program.click(page.getByRole('button', { name: 'Add Image' }));
  await program.click(page.getByRole('button', { name: 'Add YouTube Video' }));
  // Filling replaces the old text, so a refused link need not be cleared before the next one.
  async function add(link: string) {
    await page.getByLabel('YouTube video URL').fill(link);
    await program.press('Return');
  }
  // The two messages take turns. The wait in the second round is therefore for a message that the
  // wrong link has replaced, not for one left over from the first round.
  for (const id of ['error-page-', 'no-answer--']) {
    await add(`https://youtu.be/${id}`);
    await page.getByText('Could not get video thumbnail.').waitFor();
    await add('https://other.example/watch?v=placeholder');
    await page.getByText('Invalid video URL').waitFor();
  }
  await add('https://tube.example/watch?list=1&v=placeholder');
  await program.click(page.getByRole('button', { name: 'Play YouTube video' }));
  // The link lacked "www" and had a list in front of the video. What is opened is built anew from
  // the configured site and the id alone.
  await expect
    .poll(() => program.opened())
    .toEqual(['https://www.tube.example/watch?v=placeholder']);
});
