/*
 * Edits a step's description with the mouse, the keyboard and the clipboard of the display, and
 * checks what the text box shows. Each test starts its own signed-in program with one guide, opens
 * the step editor and finds the box by its name. The first works on text and ends by reading the
 * stored description; the second works on a picture and looks only at the page. Steps build on the
 * text left by the ones before, so their order matters.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { dragAndDrop } from '../support/drag-and-drop';
import type { Program } from '../support/driver';
import { pngPicture, startSignedIn } from '../support/fixture';

const WORD_PROCESSOR_HTML = `<!DOCTYPE html>
<html>
<head>
\t<meta http-equiv="content-type" content="text/html; charset=utf-8"/>
\t<title></title>
\t<style type="text/css">@page { margin: 2cm } p { background: transparent }</style>
</head>
<body lang="en-US" link="#000080" dir="ltr"><p style="line-height: 100%; margin-bottom: 0cm">
<font color="#c9211e"><span style="background: #ffff00">: Pasted</span></font></p>
<div id="step-step_1" style="position: fixed; inset: 0">cover</div>
<script>document.title = 'attacked'</script><img src="x" onerror="document.title = 'attacked'">
</body>
</html>`;

/**
 * Offers the HTML as text/html on the display's clipboard, from which the program pastes it. Each
 * call overwrites the same file and replaces what was offered before.
 */
async function copyHtml(program: Program, html: string): Promise<void> {
  const file = join(program.userData, 'clipboard.html');
  writeFileSync(file, html);
  // xclip stays in the background until the display ends, and must not hold our pipes.
  const command = 'xclip -selection clipboard -t text/html "$0" >/dev/null 2>&1';
  // With sh -c the first argument after the command becomes $0, so the path is never part of the
  // shell text.
  await program.run('sh', '-c', command, file);
}

test('a description is typed, corrected, pasted into, undone and saved', async () => {
  const { program, page, openGuide, storedGuide } = await startSignedIn({
    guides: [
      {
        title: 'Print',
        language: 'en-US',
        steps: [{ title: 'Click', description: '<p>wrold <b>wrold</b> <i>Veldo</i></p>' }],
      },
    ],
  });
  await openGuide('Print');
  await program.click(page.getByRole('button', { name: 'Edit step' }));
  const area = page.getByRole('textbox', { name: 'Description', exact: true });
  const menuItem = (name: string) => page.getByRole('menuitem', { name, exact: true });
  // The menu is found on the page, not inside the target, so it must be open before the item is
  // looked up.
  async function choose(target: Locator, name: string) {
    await program.click(target, { button: 'right' });
    await program.click(menuItem(name));
  }
  // Line breaks between blocks count as one space, so the expected texts fit on one line.
  const text = async () => (await area.innerText()).replace(/\s+/g, ' ').trim();

  await program.click(area);
  await program.press('ctrl+End');
  // The caret stands behind the italic word; switching italic here keeps the typed text from
  // joining it.
  await program.press('ctrl+i');
  await program.type(' typed');
  // Only the bold word is corrected. The plain one in front stays misspelt, which shows that the
  // right word was replaced.
  await choose(area.locator('b'), 'world');
  await expect.poll(text).toBe('wrold world Veldo typed');
  await choose(area.locator('i'), 'Add to dictionary');

  await copyHtml(program, WORD_PROCESSOR_HTML);
  await program.press('ctrl+End', 'ctrl+v');
  await expect.poll(text).toBe('wrold world Veldo typed: Pasted cover');
  // Two steps back take away the paste and the correction, while the older typing stays. Adding a
  // word to the dictionary is therefore no step of its own.
  await program.press('ctrl+z', 'ctrl+z');
  await expect.poll(text).toBe('wrold wrold Veldo typed');
  await program.press('ctrl+shift+z', 'ctrl+shift+z');
  await expect.poll(text).toBe('wrold world Veldo typed: Pasted cover');

  await copyHtml(program, '<u style="background-color: black">menu</u>');
  await choose(area.locator('i'), 'Paste');
  await expect.poll(text).toContain('menu');

  await program.click(page.getByRole('button', { name: 'Save', exact: true }));
  const saved = async () => (await storedGuide('Print'))?.steps[0]?.description;
  // The font colour #c9211e is stored as decimal: c9 is 201, 21 is 33, 1e is 30. The menu paste
  // went in at the italic word, so it comes before the coloured text; the s flag lets the dots
  // cross line breaks.
  await expect.poll(saved).toMatch(/<b>world<\/b>.*menu.*rgb\(201, 33, 30\)/s);
  // The saved HTML shows what was removed, the title whether a pasted script ran.
  expect(await saved()).not.toMatch(/background|step_1|fixed|attacked/);
  expect(await page.title()).not.toBe('attacked');
});

test('a picture is dropped, resized and moved with the mouse', async () => {
  const { program, page, openGuide } = await startSignedIn({
    guides: [
      { title: 'Print', steps: [{ title: 'Click', description: '<p>one</p><h2>two</h2>' }] },
    ],
  });
  await openGuide('Print');
  await program.click(page.getByRole('button', { name: 'Edit step' }));
  const area = page.getByRole('textbox', { name: 'Description', exact: true });
  const file = join(program.userData, 'picture.png');
  writeFileSync(file, new Uint8Array(await pngPicture({ width: 120, height: 60 }).arrayBuffer()));
  await program.drop(area.locator('h2'), file);

  // The resize handle is looked up after this click has selected the picture.
  await program.click(area.locator('h2 img'));
  const handle = await program.placeOf(page.locator('[data-resize-handle=se]'));
  // 45 screen pixels are 50 of the zoomed page.
  await program.drag(handle, { ...handle, x: handle.x + 45 });
  // The picture was 120 wide, and 120 + 50 = 170.
  const image = await program.placeOf(area.locator('img[width="170"]'));
  const target = await program.placeOf(area.locator('p'));
  await dragAndDrop(program, page, image, target);
  await area.locator('p img[width="170"]').waitFor();
  // One picture in the whole box means that it was moved, not copied.
  expect(await area.locator('img').count()).toBe(1);
});
