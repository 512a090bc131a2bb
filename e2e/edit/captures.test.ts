/*
 * Takes screenshots and a recording on a real X display while a guide is open, and checks what
 * ends up in the stored guide. A separate window with numbered fields, or with a page laid over
 * them, supplies known content to capture and to click on. Keys and clicks go to whichever window
 * is in front, so the tests bring the right one forward and wait for its focus before they act.
 * Pictures are compared as decoded pixels.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { PNG } from 'pngjs';
import { expect, onTestFinished, test } from 'vitest';
import { type Guide, stepPicture } from '#model/guide/guide';
import { startScriptedAi } from '#standin/ai/service';
import { poll } from '#standin/electron/poll';
import type { Program } from '../support/driver';
import { Fields } from '../support/fields';
import { startSignedIn, startSignedOut, waitForView } from '../support/fixture';
import { clickAsPerson, pressFinish, waitForSteps } from '../support/recorder';

/**
 * Two steps, so that the place of an inserted step shows: between them or after them.
 */
const guide = { title: 'Print', steps: [{ title: 'First' }, { title: 'Last' }] };

/** Lines of one pixel, whose spacings share no factor: a picture that is off by one differs. */
const rulerGrid = `<div style="position: fixed; inset: 100px 0 0; height: 500px; background:
  repeating-linear-gradient(90deg, #000 0 1px, #0000 0 7px),
  repeating-linear-gradient(0deg, #f00 0 1px, #0000 0 11px)"></div>`;

/**
 * To be called while a test runs, since the window is closed when that test finishes.
 */
async function openFields(program: Program, overlay?: string): Promise<Fields> {
  const fields = await Fields.open(program.display, overlay);
  onTestFinished(fields.close);
  return fields;
}

/**
 * The window manager is only asked to raise the window and may take a while. Without the wait, the
 * next key could still go to the window that was in front.
 */
async function focusEditor(program: Program, page: Page): Promise<void> {
  await program.run('wmctrl', '-a', 'VELDO');
  await page.waitForFunction(() => document.hasFocus());
}

function waitForOverlay(program: Program): Promise<true> {
  return poll('the overlay to have the focus', async () => {
    // While no window is active, the command may fail; that counts as an empty name, and the
    // polling goes on. A name that does not fit becomes undefined for the same reason.
    const name = await program.run('xdotool', 'getactivewindow', 'getwindowname').catch(() => '');
    return name.includes('VELDO region') || undefined;
  });
}

/**
 * The index counts from 0, the message from 1. A missing guide, step or picture throws, so callers
 * always get pixels.
 */
async function pictureOf(stored: Guide | null, index: number): Promise<PNG> {
  const step = stored?.steps[index];
  const picture = stored && step && stepPicture(stored, step);
  if (!picture) throw new Error(`Step ${index + 1} has no picture.`);
  return PNG.sync.read(Buffer.from(await picture.arrayBuffer()));
}

test('a region and a delayed screenshot show exactly what lies behind the window', async () => {
  const { program, page, openGuide, storedGuide } = await startSignedIn({ guides: [guide] });
  await openGuide('Print');
  const fields = await openFields(program, rulerGrid);
  const expectedFile = join(program.userData, 'expected.png');
  // The expected pixels are taken straight from the display, before the program's window is
  // brought forward over them. The area is 500 wide and 301 high and starts at 333, 222.
  await program.run(
    'import',
    '-window',
    'root',
    '-crop',
    '500x301+333+222',
    `png24:${expectedFile}`,
  );
  const captured = page.locator('[data-step-card]', { hasText: 'Captured Step' });

  await focusEditor(program, page);
  await program.press('ctrl+s');
  await waitForOverlay(program);
  // Too small a drag is ignored, and the direction of a drag does not matter.
  await program.drag({ x: 400, y: 400 }, { x: 409, y: 500 });
  // Runs from the lower right to the upper left: 833 - 333 = 500 and 523 - 222 = 301, the area of
  // the expected file. The drag before it was only 9 pixels wide.
  await program.drag({ x: 833, y: 523 }, { x: 600, y: 400 }, { x: 333, y: 222 });
  await captured.waitFor();

  // On a Spanish keyboard Shift+3 types a middle dot.
  await program.run('setxkbmap', 'es');
  // The overlay had the focus in the meantime, and the shortcut has to reach the editor.
  await focusEditor(program, page);
  await program.press('ctrl+shift+12');
  await program.click(page.locator('[data-source^="screen:"]'));
  // Parks the pointer at the point that is passed to the comparison of the fields below; the two
  // must be changed together.
  await program.run('xdotool', 'mousemove', '10', '1070');
  await captured.nth(1).waitFor();
  // Only the main window may be left before the test goes on in it.
  await expect.poll(async () => (await program.windows()).length).toBe(1);

  await focusEditor(program, page);
  await program.click(page.getByRole('button', { name: 'Back to Library' }).last());
  await waitForView(page, 'library');
  const stored = await storedGuide('Print');
  // The guide came with two steps and the captures were added behind them, so the region is at
  // index 2 and the whole screen at 3.
  const region = await pictureOf(stored, 2);
  expect([region.width, region.height]).toEqual([500, 301]);
  expect(region.data.equals(PNG.sync.read(await readFile(expectedFile)).data)).toBe(true);
  const screen = await pictureOf(stored, 3);
  expect([screen.width, screen.height]).toEqual([1920, 1080]);
  // The last row of fields lies below the grid, where the main window and the countdown were.
  const differences = fields.differences(screen, { x: 0, y: 0 }, [{ x: 10, y: 1070 }], new Set());
  // Looks only at the fields 9 to 19; differences in others are expected, as the grid covers them.
  expect(differences.filter((text) => /^field (9|1\d):/.test(text))).toEqual([]);
});

test('the countdown shows the seconds, and lets clicks through', async () => {
  const { program, page } = await startSignedOut();
  // On a screen of 1920 by 1080, the button spans 1680 to 1920 and 840 to 1080, so the click at
  // 1800, 960 hits its middle. A click that gets through changes the title, which can be read from
  // outside as the name of the window.
  const corner = `<button style="position: fixed; inset: auto 0 0 auto; width: 240px; height: 240px"
    onclick="document.title = 'clicked'"></button>`;
  const { xid } = await openFields(program, corner);
  await page.evaluate(() => desktopApi?.startCountdown?.('', 9));
  const countdown = await program.page('countdown');
  // Any digit will do, as the count goes on while the test looks.
  await countdown.getByRole('timer').getByText(/[1-9]/).waitFor();
  await program.waitForWindow('VELDO countdown');
  await program.clickAt(1800, 960);
  await expect.poll(() => program.run('xdotool', 'getwindowname', String(xid))).toBe('clicked\n');
});

test('a recording is inserted at its place while a box is open, and keeps the typed text', async () => {
  const ai = await startScriptedAi();
  onTestFinished(ai.close);
  const { program, page, openGuide, storedGuide } = await startSignedIn({
    guides: [guide],
    env: ai.env,
  });
  await openGuide('Print');
  const fields = await openFields(program);
  await focusEditor(program, page);
  // The title is typed into but not confirmed with Return, so its box is still open when the
  // recorded step arrives.
  await program.click(page.locator('[data-step-card]').getByText('First'));
  await program.press('End');
  await program.type(' typed');

  await program.click(page.getByRole('button', { name: 'Add Step', exact: true }).nth(1));
  await program.click(page.getByRole('menuitem', { name: 'Record Screen' }));
  await program.click(page.locator('[data-source^="screen:"]'));
  const recorder = await program.page('view=recorder');
  // The program prints this line when it records; a click made earlier might be missing from the
  // recording.
  await poll('the recording', () => /Recording \S+ on/.exec(program.output)?.[0]);
  await recorder.getByRole('button', { name: 'Finish', disabled: false }).waitFor();
  await fields.waitUntilShown(5, false);
  await clickAsPerson(program, fields.placeIn(5));
  await waitForSteps(recorder, 1);
  await pressFinish(program);

  await page.locator('[data-step-card]', { hasText: 'AI step 1' }).waitFor();
  // The new step must stand between the two old ones, and the first must have kept the text that
  // was never confirmed.
  await expect
    .poll(async () => (await storedGuide('Print'))?.steps.map(({ title }) => title))
    .toEqual(['First typed', 'AI step 1', 'Last']);
  expect(await storedGuide('Print')).toMatchObject({
    videoFiles: { length: 1 },
    videoAuthors: ['Ann'],
  });

  // The player learns the duration, also when its code is loaded for the first time.
  const videos = page.getByRole('region', { name: 'Videos' });
  await videos.evaluate((section) => section.scrollIntoView({ block: 'center' }));
  await program.click(videos.getByRole('button', { name: /^Videos/ }));
  await program.click(videos.getByRole('button', { name: 'Edit', exact: true }));
  // A slider that still stands at 0 is passed over, so its mere presence does not end the wait.
  await page.locator('[role="slider"]:not([aria-valuenow="0"])').waitFor();
});
