/*
 * Imports material from outside the program and checks the guides made of it: web pages from a
 * local server, then pictures, Word files and videos. Both tests begin with start, which joins a
 * scripted AI service to a signed-in program and adds helpers for the import menus. A source is
 * then typed, dropped or chosen, and the test waits for the viewer or an error. What was stored,
 * or sent to the AI, shows which parts were kept and in what order.
 */
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import {
  Document,
  ExternalHyperlink,
  Packer,
  Paragraph,
  Table,
  TableCell,
  TableRow,
  TextRun,
} from 'docx';
import { expect, onTestFinished, test } from 'vitest';
import { startScriptedAi } from '#standin/ai/service';
import { dragAndDrop } from '../support/drag-and-drop';
import { pngPicture, startSignedIn, waitForView } from '../support/fixture';

/**
 * Starts the AI service first, because the program needs its environment from the beginning.
 */
async function start() {
  const ai = await startScriptedAi();
  onTestFinished(ai.close);
  const signedIn = await startSignedIn({ env: ai.env });
  const { program, page } = signedIn;
  // Takes the last button of that name, as several can be on the page at once.
  const press = (name: string) =>
    program.click(page.getByRole('button', { name, exact: true }).last());
  // Each click opens what the next one needs, so they run in turn. The New button must be in
  // reach, which is why the tests go back to the library between imports; the Cancel button shows
  // that the import view is ready.
  async function chooseImport(name: string) {
    for (const button of ['New', 'Import', name]) await press(button);
    await page.getByRole('button', { name: 'Cancel' }).waitFor();
  }
  return { ...signedIn, ai, press, chooseImport };
}

/**
 * Pictures 0 to 19 measure 101 pixels a side. The one of 100 pixels in the article is missing from
 * the expected result, while these are taken.
 */
const images = Array.from(
  { length: 20 },
  (_, index) => `<img src="/image/${index}" width="101" height="101">`,
);
/**
 * The article mixes text to keep with parts the import leaves out: navigation, an advert, hidden
 * text and a paragraph outside main. Its script opens a dialog and a window, then writes down
 * whether it can see the program's bridge.
 */
const pages: Readonly<Record<string, string>> = {
  '/forward': `<script>location.replace('/article')</script>`,
  '/article': `<title>Printing</title><nav>Menu</nav><p>Outside</p>
    <main><p>First</p><p>Second</p><aside>Advert</aside><p aria-hidden="true">Hidden</p>
      <img src="/image/20" loading="lazy" style="margin-top: 9000px">
      <img src="/image/small" width="100" height="100">
      <img src="/image/0?copy" style="width: 20vw; height: 20vh">${images.join('')}</main>
    <script>
      alert('Hello');
      open('/endless');
      document.querySelector('main').append('bridge: ' + typeof desktopApi);
    </script>`,
};

/**
 * Serves the pages on a free port of this machine, chosen by the system because of port 0. Returns
 * the address without a final slash, so paths can be appended directly.
 */
async function startSite(): Promise<string> {
  const server = createServer(({ url = '' }, response) => {
    // The query is dropped, so /image/0 and /image/0?copy get the same bytes; the path in the id
    // makes every other picture distinct.
    const [path = ''] = url.split('?');
    if (path === '/file') response.writeHead(302, { location: 'file:///etc/passwd' }).end();
    else if (path.startsWith('/image/'))
      response
        .writeHead(200, { 'content-type': 'image/svg+xml' })
        .end(`<svg xmlns="http://www.w3.org/2000/svg" width="200" height="200" id="${path}"/>`);
    else if (path === '/endless')
      response.writeHead(200, { 'content-type': 'text/html' }).write(' ');
    else
      response
        .writeHead(path in pages ? 200 : 404, { 'content-type': 'text/html' })
        .end(pages[path] ?? '<title>Not found</title><p>This page does not exist.</p>');
  }).listen(0, '127.0.0.1');
  await once(server, 'listening');
  // The endless answer would keep its connection, and with it the server, open; closing all
  // connections ends it.
  onTestFinished(() => server.close().closeAllConnections());
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

test('a web page is read in a hidden window, which goes however the reading ends', async () => {
  const site = await startSite();
  const { program, page, ai, press, chooseImport, storedGuide } = await start();
  // Types into the field that has the focus when the import view opens; the line break submits the
  // address.
  async function importUrl(path: string) {
    await chooseImport('Import URL');
    await program.type(`${site}${path}\n`);
  }

  await importUrl('/endless');
  // The second window is the one that reads the page. Cancelling must bring the count back to one.
  await expect.poll(() => program.windows()).toHaveLength(2);
  await press('Cancel');
  await expect.poll(() => program.windows()).toHaveLength(1);

  // The server redirects this address to a local file, and the import has to end in the error
  // view.
  await importUrl('/file');
  await waitForView(page, 'error');
  await press('Back to Library');

  await importUrl('/missing');
  await press('Show details');
  await page.getByText('The web server answered with error 404.').waitFor();
  await press('Back to Library');

  await importUrl('/forward');
  await waitForView(page, 'viewer');
  // An array must match in length too, so the three imports before this one sent nothing to the
  // AI. The word undefined at the end shows that the page's script found no desktopApi.
  expect(ai.requests).toMatchObject([
    {
      payload: {
        pageContent: { title: 'Printing', textContent: 'First Second bridge: undefined' },
      },
    },
  ]);
  const { frames = [] } = (await storedGuide('AI guide')) ?? {};
  // Each source picture is SVG text whose id holds its path, so the text tells which picture it
  // is.
  const sources = await Promise.all(frames.map(({ sourceImage }) => sourceImage.text()));
  // Of the first 15 addresses, two have the same bytes.
  expect(sources.map((svg) => Number(/image\/(\w+)/.exec(svg)?.[1]))).toEqual([
    20,
    ...Array(13).keys(),
  ]);
  expect(await program.windows()).toHaveLength(1);
});

test('pictures, a Word file, an AVI video and one of a phone become guides', async () => {
  const { program, page, press, chooseImport, storedGuide } = await start();
  const folder = mkdtempSync(join(tmpdir(), 'veldo-sources-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  function save(name: string, content: string | Uint8Array): string {
    writeFileSync(join(folder, name), content);
    return join(folder, name);
  }
  const dropZone = page.getByRole('button', { name: /Click to upload/ });
  const png = new Uint8Array(await pngPicture().arrayBuffer());
  // Padding after the picture's end tells the files apart.
  const padded = (bytes: number) => save(`${bytes}.png`, Buffer.concat([png, Buffer.alloc(bytes)]));

  await chooseImport('Import Images');
  // The text file has a picture's name and is reported, while the three real pictures around it
  // become tiles 1 to 3.
  await program.drop(dropZone, padded(1), save('notes.png', 'text'), padded(2), padded(3));
  await page.getByText('could not be read as images: notes.png').waitFor();
  const tile = (position: number) => program.placeOf(page.getByAltText(`Paso ${position}`));
  const first = await page.getByAltText('Paso 1').getAttribute('src');
  await dragAndDrop(program, page, await tile(1), await tile(3));
  // The source address of the first tile identifies it, so finding it in third place proves that
  // the move is done.
  await expect.poll(() => page.getByAltText('Paso 3').getAttribute('src')).toBe(first);
  await program.click(page.getByRole('button', { name: 'Delete image' }).first());
  await press('Add more images');
  await (await program.dialog()).answer([padded(4)]);
  await page.getByText('notes.png').waitFor({ state: 'detached' });
  await press('Generate Guide');
  await waitForView(page, 'viewer');
  const ordered = await storedGuide('AI guide');
  // Subtracting the plain picture's length leaves the padding. The order 1, 2, 3 became 2, 3, 1 by
  // dragging; deleting the first left 3, 1, and the added file made it 3, 1, 4.
  expect(ordered?.renderedFrames.map(({ size }) => size - png.length)).toEqual([3, 1, 4]);
  await press('Back to Library');

  await chooseImport('Import Word');
  await program.drop(dropZone, save('Broken.docx', 'text'));
  await page.getByText('is not a Word document').waitFor();

  const link = new ExternalHyperlink({ link: 'javascript:go()', children: [new TextRun('Link')] });
  const cells = [new TableCell({ children: [new Paragraph('Cell')] })];
  const row = new TableRow({ tableHeader: false, children: cells });
  const table = new Table({ rows: [row] });
  const document = new Document({
    sections: [{ children: [new Paragraph({ children: [link] }), table] }],
  });
  await chooseImport('Import Word');
  await program.drop(dropZone, save('Report.docx', await Packer.toBuffer(document)));
  await waitForView(page, 'viewer');
  // The link keeps its text but loses its javascript address, and the table keeps its structure.
  expect((await storedGuide('Report'))?.steps[0]?.description).toBe(
    '<p><a>Link</a></p><table><tbody><tr><td><p>Cell</p></td></tr></tbody></table>',
  );
  await press('Back to Library');

  // These arguments make an HEVC video for the MP4 file; the AVI file gets the encoder that ffmpeg
  // picks itself.
  const hevc = ['-c:v', 'libx265', '-pix_fmt', 'yuv420p', '-tag:v', 'hvc1'];
  for (const [name, encoder] of Object.entries({ 'clip.avi': [], 'phone.mp4': hevc })) {
    const video = join(folder, name);
    await program.run('ffmpeg', '-f', 'lavfi', '-i', 'testsrc=d=1:s=160x90', ...encoder, video);
    await chooseImport('Import Local Video');
    await program.drop(dropZone, video);
    await press('Generate Guide');
    await waitForView(page, 'viewer');
    // Counting starts at 0, so this waits for the fourth match. It need only be in the page, not
    // in view.
    await page.getByText('AI step 5').nth(3).waitFor({ state: 'attached' });
    await press('Back to Library');
  }
});
