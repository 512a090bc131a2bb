/*
 * Drives one running program through its window, its page and its desktop bridge. A single program
 * and page, set up before the first test, serve the whole sequence, so the tests must run in their
 * written order. Text typed by one test is still in the field for the next, the export folder set
 * by one download test serves the later ones, and the last test ends the program.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { get } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import type { DownloadEnd, SpellcheckData } from '#page/outside/desktop';
import { type Program, startProgram } from '../support/driver';
import { injectModule } from '../support/inject-module';

/**
 * Serves as the home folder, the working directory of the second instance and the export folder,
 * so later tests find files that earlier ones left here.
 */
const folder = mkdtempSync(join(tmpdir(), 'veldo-journey-'));
let program: Program;
let page: Page;

beforeAll(async () => {
  // The trash takes files only from the disk that has the home folder.
  program = await startProgram({ script: 'e2e/support/echo.cjs', env: { HOME: folder } });
  page = await program.page('index.html');
});
afterAll(async () => {
  // If the start failed, `program` is still undefined, and the optional call lets the cleanup go
  // on to the folder. The program has to stop first, because it uses the folder as its home.
  await program?.stop();
  // The browser outlives the program for a moment, and may still be writing.
  rmSync(folder, { recursive: true, maxRetries: 10 });
});

test('the email field has the focus as soon as the window shows', async () => {
  const email = page.getByLabel('Email');
  await email.waitFor();
  // The keys go to whatever has the focus. Nothing is clicked before, so "ann" arrives in the
  // field only if the window gave it the focus by itself.
  await program.type('ann');
  await expect.poll(() => email.inputValue()).toBe('ann');
});

test('Ctrl+R does not reload the page', async () => {
  await program.press('ctrl+r');
  await program.type('a');
  // The field still holds "ann" from the test before, and one more "a" makes "anna". A reload
  // would have emptied the field, leaving at most "a".
  await expect.poll(() => page.getByLabel('Email').inputValue()).toBe('anna');
});

test('the configuration is not served to other processes', async () => {
  const client = await page.context().newCDPSession(page);
  await client.send('Network.enable');
  // The listener has to be in place before the fetch below, or its response could pass unseen. The
  // browser's own response tells which port the page is served from.
  const received = new Promise<number | undefined>((resolve) =>
    client.on('Network.responseReceived', ({ response }) => resolve(response.remotePort)),
  );
  expect(await page.evaluate(async () => (await fetch('/configuration.js')).status)).toBe(200);
  const port = await received;
  await client.detach();
  // These headers mark the request as one from the page itself, so the refusal expected below must
  // rest on something other than their absence.
  const headers = { host: 'main.app.localhost', 'sec-fetch-site': 'same-origin' };
  // `resume()` discards the body, so that the connection is not held up by unread data, and
  // returns the response, from which the status is taken.
  const status = await new Promise((resolve) =>
    get({ host: '127.0.0.1', port, path: '/configuration.js', headers }, (response) =>
      resolve(response.resume().statusCode),
    ),
  );
  expect(status).toBe(403);
});

test('a second instance passes its guide file to the first and exits', async () => {
  // The space in the name and the "ñ" in the text show whether the path survives as one argument
  // and the content is decoded as UTF-8.
  writeFileSync(join(folder, 'a guide.veld'), '{"title":"Año"}');
  const path = join(folder, 'a guide.veld');
  // Not awaited yet: the page must be listening before the second instance starts, and the promise
  // settles only when a path comes in.
  const opened = page.evaluate(() => new Promise((resolve) => desktopApi?.onOpenFile?.(resolve)));
  // The name is relative to `folder`, the working directory of the copy. The first instance must
  // therefore receive the full path, not "a guide.veld" as it was given.
  await program.startSecondCopy(['a guide.veld'], folder);
  expect(await opened).toBe(path);
  const read = (file: string) => page.evaluate((f) => desktopApi?.readFileContent?.(f), file);
  expect(await read(path)).toBe('{"title":"Año"}');
  // This file was never passed to the program, so reading it must give null even though the bridge
  // is the same.
  expect(await read('/etc/hostname')).toBeNull();
});

describe('downloads', () => {
  /** Downloads a text from the page, as an export does, and returns the outcome. */
  async function download(fileName: string): Promise<DownloadEnd> {
    const { downloadText } = await injectModule<{
      downloadText: (fileName: string, text: string) => DownloadEnd;
    }>(page, 'page/outside/testing/download-text.ts');
    // The text is derived from the name, so "Guide.PDF" must contain "content of Guide.PDF", which
    // the tests compare with the file on disk.
    return downloadText(fileName, `content of ${fileName}`);
  }

  test('a document takes its name in the export folder from an older one, and is opened', async () => {
    const path = join(folder, 'Guide.PDF');
    // At 38 characters this is longer than the 20 of the new export. If the old file were
    // overwritten without being cut, its tail would show up in the comparison below.
    writeFileSync(path, 'an older and longer export, with notes');
    const choose = () =>
      page.evaluate(() => desktopApi?.selectExportDirectory?.('Default directory'));
    // Awaiting here would block for good, since the call settles only after the dialog has been
    // answered.
    const declined = choose();
    const dialog = await program.dialog();
    expect(dialog.title).toBe('Default directory');
    await dialog.answer(null);
    expect(await declined).toBeNull();
    const chosen = choose();
    await (await program.dialog()).answer([folder]);
    // Both settings outlast this test. The later download of "taken.pdf" relies on the folder, and
    // the check for opened files in the next test relies on the automatic opening.
    await page.evaluate(
      (directory) => {
        desktopApi?.setDefaultExportDirectory?.(directory ?? null);
        desktopApi?.setAutoOpenDownload?.(true);
      },
      await chosen,
    );
    expect(await download('Guide.PDF')).toMatchObject({ state: 'completed', path });
    expect(readFileSync(path, 'utf8')).toBe('content of Guide.PDF');
    const trashed = join(program.userData, 'Trash/files/Guide.PDF');
    expect(readFileSync(trashed, 'utf8')).toBe('an older and longer export, with notes');
    // Polled, because the file may be handed to the system only after the download has been
    // reported as completed.
    await expect.poll(() => program.opened()).toEqual([path]);
  });

  test('other files show a save dialog; cancelling saves nothing', async () => {
    const path = join(folder, 'elsewhere.veld');
    const saved = download('guide.veld');
    await (await program.dialog()).answer([path]);
    expect(await saved).toMatchObject({ state: 'completed', path });
    expect(readFileSync(path, 'utf8')).toBe('content of guide.veld');

    const cancelled = download('guide.gif');
    await (await program.dialog()).answer(null);
    expect(await cancelled).toMatchObject({ state: 'cancelled', fileName: 'guide.gif' });
    expect(program.output).not.toContain('could not be saved');
    // The list still holds only the PDF of the test before: "guide.veld" was completed too, but
    // was not opened, although automatic opening is on.
    expect(await program.opened()).toEqual([join(folder, 'Guide.PDF')]);
  });

  test('a file that cannot be written is reported', async () => {
    // A folder already has the name of the export, so no file can be written under it.
    mkdirSync(join(folder, 'taken.pdf'));
    const failed = download('taken.pdf');
    const box = await program.dialog();
    expect(box.message).toContain('"taken.pdf" could not be saved.');
    await box.answer('OK');
    expect(await failed).toEqual(expect.objectContaining({ state: 'interrupted' }));
  });
});

test('a right click reports its position in CSS pixels', async () => {
  // The promise is wrapped in an object because `evaluateHandle` would otherwise wait for it to
  // settle. This way the call returns as soon as both listeners are set, and the click can follow.
  const clicked = await page.evaluateHandle(() => {
    const event = new Promise<MouseEvent>((resolve) => addEventListener('contextmenu', resolve));
    const data = new Promise<SpellcheckData>((resolve) => desktopApi?.onSpellcheckData?.(resolve));
    return { positions: Promise.all([event, data]) };
  });
  await program.clickAt(1500, 900, { button: 'right' });
  const { distance, ...word } = await clicked.evaluate(async ({ positions }) => {
    const [{ clientX, clientY }, { x, y, ...rest }] = await positions;
    // The distance is split off so that the remaining fields can be compared exactly. Being half a
    // pixel off in both directions gives about 0.71, which the limit of 1 still allows.
    return { ...rest, distance: Math.hypot(x - clientX, y - clientY) };
  });
  expect(word).toEqual({ misspelledWord: '', suggestions: [] });
  expect(distance).toBeLessThan(1);
});

test('the clipboard round-trips a picture, and text on it reads as null', async () => {
  // Width and height differ, so a picture that came back turned or with its sides swapped would be
  // noticed.
  const canvas = await page.evaluateHandle(() =>
    Object.assign(document.createElement('canvas'), { width: 30, height: 20 }),
  );
  const read = () =>
    page.evaluate(async () => {
      const address = await desktopApi?.readImageFromClipboard?.();
      // Passes null on as it is. A missing bridge would give undefined instead, which `toBeNull`
      // does not accept.
      if (!address) return address;
      const picture = Object.assign(new Image(), { src: address });
      await picture.decode();
      return [picture.width, picture.height];
    });
  const write = (address: string) =>
    page.evaluate((value) => desktopApi?.writeImageToClipboard?.(value), address);

  await write(await canvas.evaluate((drawn) => drawn.toDataURL()));
  expect(await read()).toEqual([30, 20]);
  await write('');
  await expect(write('data:image/png;base64,AAAA')).rejects.toThrow('it cannot be read');
  // The refused picture must not have replaced the one that was on the clipboard.
  expect(await read()).toEqual([30, 20]);
  await page.evaluate(() => navigator.clipboard.writeText('words'));
  expect(await read()).toBeNull();
});

test('200 MB cross the bridge and come back unchanged', async () => {
  const hashes = await page.evaluate(async () => {
    // `getRandomValues` fills at most 65,536 bytes in one call, so the 209,715,200 bytes take
    // 3,200 calls. Each `subarray` is a view of the same memory, not a copy.
    const bytes = new Uint8Array(200 * 1024 * 1024);
    for (let at = 0; at < bytes.length; at += 65_536)
      crypto.getRandomValues(bytes.subarray(at, at + 65_536));
    // Hashing inside the page means that only two short strings travel to the test, not the 200 MB
    // themselves.
    const hash = async (content: unknown) =>
      String(new Uint8Array(await crypto.subtle.digest('SHA-256', content as BufferSource)));
    const returned: unknown = await desktopApi?.writeToMediaFile?.('echo', 0, bytes);
    return [await hash(bytes), await hash(returned)];
  });
  expect(hashes[1]).toBe(hashes[0]);
});

test('the title bar maximizes and restores the window', async () => {
  // Read anew at each poll, because the window manager may resize the window some time after the
  // click.
  const size = async () => (await program.windows())[0]?.bounds.width;
  await program.click(page.getByTitle('Maximize'));
  await page.getByTitle('Restore').waitFor();
  await expect.poll(size).toBe(1920);
  await program.click(page.getByTitle('Restore'));
  await page.getByTitle('Maximize').waitFor();
  await expect.poll(size).toBe(1400);
});

test('closing asks first: "No" keeps the window, "Yes" exits', async () => {
  const question = page.getByRole('alertdialog', { name: 'Confirm Close' });
  // Waits until the question is gone, so that the next attempt to close has to bring up a new one.
  const deny = async () => {
    await program.click(question.getByRole('button', { name: 'No' }));
    await question.waitFor({ state: 'detached' });
  };
  await program.click(page.getByTitle('Minimize'));
  // The window must really be hidden before it is asked to close. The click on "No" that follows
  // can only land if the question brings the window back to the screen.
  await expect.poll(async () => (await program.windows())[0]?.visible).toBe(false);
  await program.closeWindow();
  await deny();
  await program.click(page.getByTitle('Close'));
  await deny();
  // The third way to close, after the window manager and the title bar. Only this one is
  // confirmed, and as it ends the shared program, no test can follow.
  await program.chooseInTray('Cerrar');
  await program.click(question.getByRole('button', { name: 'Yes' }));
  expect(await program.ended()).toBe(0);
});
