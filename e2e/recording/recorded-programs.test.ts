/** A recording must not disturb the programs that it records: menus stay open, and no typed letter gets lost. */
import { once } from 'node:events';
import { mkdtempSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import type { Point, Rect } from '#model/geometry';
import { spawnBound } from '#scripts/display.mjs';
import type { Program } from '../support/driver';
import { Fields } from '../support/fields';
import { startSignedIn } from '../support/fixture';
import {
  clickAsPerson,
  finishRecording,
  pointerPlace,
  startRecording,
  stepsOf,
  waitForSteps,
} from '../support/recorder';

/** Long enough for a picture, and for the circle that confirms it. */
const readingMs = 2000;

/** Returns the menu or list at a point. Programs draw them as windows that the window manager leaves alone. */
async function menuAt(program: Program, { x, y }: Point): Promise<Rect | undefined> {
  // Menus of this kind are direct children of the root window, so one level of the window tree is
  // enough.
  const children = await program.run('xwininfo', '-root', '-children');
  // A line that ends in "300x420+0+0  +15+56" yields the id, then 300, 420, 15 and 56. The first
  // pair of offsets is skipped, because only the second one is measured from the corner of the
  // screen.
  const lines = children.matchAll(/^ +(0x\w+) .* (\d+)x(\d+)\+\S+ +\+(-?\d+)\+(-?\d+)$/gm);
  for (const [, id = '', ...numbers] of lines) {
    const [width = 0, height = 0, left = 0, top = 0] = numbers.map(Number);
    // The right and bottom edges do not belong to the window: one at 15 with a width of 300 covers
    // 15 to 314.
    if (x < left || y < top || x >= left + width || y >= top + height) continue;
    // A window can vanish between the list and this question. Its failed query then counts as no
    // match, and the search goes on.
    const details = await program.run('xwininfo', '-id', id).catch(() => '');
    if (details.includes('IsViewable') && details.includes('Override Redirect State: yes'))
      return { x: left, y: top, width, height };
  }
  return undefined;
}

/** Clicks on what opens a menu, reads it, and clicks on its last entry. */
async function chooseLastEntry(program: Program, opener: Point, inMenu: Point): Promise<void> {
  await clickAsPerson(program, opener);
  // The menu has to survive this whole wait, in which the opening click is recorded. Reading it at
  // once would prove nothing about a menu that closes a moment later.
  await sleep(readingMs);
  const menu = await menuAt(program, inMenu);
  if (!menu) throw new Error('The menu has closed.');
  // Aims 12 pixels above the lower edge: a menu at y 56 with a height of 420 is clicked at y 464.
  // With the opening click this makes two steps, which the callers count on.
  await clickAsPerson(program, { x: menu.x + 40, y: menu.y + menu.height - 12 });
}

test('office program: a menu stays open, and its entry can be chosen', async () => {
  const { program } = await startSignedIn();
  const profile = mkdtempSync(join(tmpdir(), 'office-'));
  const office = spawnBound(
    'lowriter',
    [`-env:UserInstallation=file://${profile}`, '--norestore', '--nologo'],
    { env: { ...process.env, DISPLAY: program.display } },
  );
  // Listens before anything can end the office program. The test and the clean-up share this
  // promise, so it also serves when the exit came long ago.
  const ended = once(office, 'exit');
  onTestFinished(async () => {
    office.kill();
    // The profile can be removed only after the exit, since a running program may still write into
    // it.
    await ended;
    await rm(profile, { recursive: true, force: true, maxRetries: 10 });
  });
  await program.waitForWindow(' LibreOffice Writer$');
  const recorder = await startRecording(program, 'screen:');
  const file = { x: 15, y: 28 };
  // The last entry of "File" is "Exit".
  await chooseLastEntry(program, file, { x: file.x, y: file.y + 40 });
  // The exit is the proof that the click reached the menu entry; a menu that merely stayed open
  // would leave the test waiting.
  await ended;
  await waitForSteps(recorder, 2);
  expect((await finishRecording(program)).steps).toHaveLength(2);
});

/**
 * Both controls copy their value into the document's title, which the test reads as the name of
 * the window, from outside the page. The fixed position keeps the offsets of the clicks below
 * valid.
 */
const form = `<form style="position: fixed; inset: 40px auto auto 40px; font: 20px sans-serif">
  <select onchange="document.title = value" style="font: inherit; width: 200px">
    <option>Red<option>Green<option>Blue
  </select>
  <p><textarea oninput="document.title = value" style="font: inherit; width: 600px; height: 60px"></textarea>
</form>`;

test('browser: a list stays open, and text typed right after a click arrives whole', async () => {
  const { program } = await startSignedIn();
  const fields = await Fields.open(program.display, form);
  onTestFinished(() => fields.close());
  const recorder = await startRecording(program, 'screen:');
  await fields.waitUntilShown(0, false);
  const title = async () =>
    (await program.run('xdotool', 'getwindowname', String(fields.xid))).trim();

  const { x, y } = fields.area;
  // The first point lies on the closed list, the second in the part that drops down below it. Both
  // start from the page's area, wherever the window has been placed.
  await chooseLastEntry(program, { x: x + 100, y: y + 55 }, { x: x + 100, y: y + 90 });
  await expect.poll(title).toBe('Blue');
  await waitForSteps(recorder, 2);

  let typed = '';
  // Opening the list and choosing "Blue" were steps 1 and 2, so the six rounds of typing end with
  // steps 3 to 8.
  for (let step = 3; step <= 8; step++) {
    await clickAsPerson(program, { x: x + 600, y: y + 130 });
    // Typing starts without waiting for the click's step, so the letters arrive while that step is
    // still being made.
    await program.run('xdotool', 'type', '--delay', '30', 'every letter counts ');
    typed += 'every letter counts ';
    await waitForSteps(recorder, step);
    // The title holds the whole text so far, so one lost letter fails this round. It drops the
    // space at the end, hence the trim.
    await expect.poll(title).toBe(typed.trim());
  }
  expect((await finishRecording(program)).steps).toHaveLength(8);
});

/** Whether the circle that confirms a click is at a point of a black field. */
async function showsCircle(program: Program, { x, y }: Point): Promise<boolean> {
  const crop = `1x1+${x - 4}+${y - 4}`;
  const pixel = await program.run('import', '-silent', '-window', 'root', '-crop', crop, 'txt:-');
  // The pixel is printed like "(200,90,0)", and the second number is its green part. Output that
  // does not match gives NaN, and thus false.
  const [, , green] = /\((\d+),(\d+)/.exec(pixel) ?? [];
  return Number(green) > 10;
}

test('a circle confirms each click, and no picture shows it, also in quick succession', async () => {
  const { program } = await startSignedIn();
  const fields = await Fields.open(program.display);
  onTestFinished(() => fields.close());
  const recorder = await startRecording(program, 'screen:');
  // Read before the first click, because early pictures may still show the pointer here. Each
  // comparison gets this place beside that of its own click.
  const start = await pointerPlace(program);
  await fields.waitUntilShown(0, false);
  // Goes through fields 0 to 10 again and again: click 12 returns to field 0, which its picture
  // must already show as clicked.
  const clicked = Array.from({ length: 100 }, (_, index) => index % 11);
  // One process makes all clicks: a new one for each would not keep the pace.
  const script = clicked.slice(1).flatMap((field) => {
    // One click takes 0.35 + 0.08 + 0.22 = 0.65 s, so the 99 clicks of the script run for about 64
    // s.
    const { x, y } = fields.placeIn(field);
    return `mousemove ${x} ${y} sleep 0.35 mousedown 1 sleep 0.08 mouseup 1 sleep 0.22`.split(' ');
  });
  await clickAsPerson(program, fields.placeIn(0));
  // Asks every 5 ms, since the circle shows only briefly. The script starts after that, so it
  // cannot move on before the circle was seen.
  await expect.poll(() => showsCircle(program, fields.placeIn(0)), { interval: 5 }).toBe(true);
  await program.run('xdotool', ...script);
  await waitForSteps(recorder, clicked.length);
  const steps = await stepsOf(await finishRecording(program));
  // Gathers the differences of all steps instead of stopping at the first, so a failure names each
  // spoilt picture by its number, counted from 1.
  const spoilt = steps.flatMap(({ picture }, index) => {
    const pointer = fields.placeIn(clicked[index] ?? 0);
    const black = new Set(clicked.slice(0, index));
    const found = fields.differences(picture, { x: 0, y: 0 }, [pointer, start], black);
    return found.length ? [`step ${index + 1}: ${found.join('; ')}`] : [];
  });
  expect(spoilt).toEqual([]);
}, 480_000);
