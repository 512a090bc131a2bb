import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { promisify } from 'node:util';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { spawnBound } from '#scripts/display.mjs';
import { poll } from '#standin/electron/poll';
import { type Program, startProgram } from '../support/driver';
import { Fields, enterField } from '../support/fields';
import { createPerson, type Person } from '../support/person';
import {
  clickAsPerson,
  finishRecording,
  openPicker,
  pointerPlace,
  pressEnterAsPerson,
  saveVideo,
  startRecording,
  stepsOf,
  waitForSteps,
} from '../support/recorder';

const run = promisify(execFile);
const screenOrigin = { x: 0, y: 0 };

let program: Program;
let ann: Person;
let fields: Fields;

beforeAll(async () => {
  program = await startProgram();
  ann = await createPerson(program, { lang: 'en' });
  await ann.signIn();
});
beforeEach(async () => {
  fields = await Fields.open(program.display);
  return () => fields.close();
});
afterAll(async () => {
  await ann?.close();
  await program?.stop();
});

async function record(source: string, ...options: string[]): Promise<Page> {
  const recorder = await startRecording(program, source, options);
  // The main window has covered this field.
  await fields.waitUntilShown(0, false);
  return recorder;
}

async function clickField(field: number): Promise<void> {
  await clickAsPerson(program, fields.placeIn(field));
  await fields.waitUntilShown(field, true);
}

async function offeredWindows(): Promise<string[]> {
  const main = await openPicker(program);
  const names = await main.locator('[data-source^="window:"]').allInnerTexts();
  await program.press('Escape');
  await main.getByRole('dialog').waitFor({ state: 'detached' });
  return names;
}

async function openNote() {
  const note = spawnBound(
    'zenity',
    ['--info', '--title=Note', '--text=Press a button', '--width=400'],
    {
      stdio: 'ignore',
      env: { ...process.env, DISPLAY: program.display },
    },
  );
  const xid = await poll('the note', async () => {
    const search = program.run('xdotool', 'search', '--onlyvisible', '--name', '^Note$');
    return (await search.catch(() => '')).trim() || undefined;
  });
  return { note, xid };
}

test('screen: each picture shows the moment before its click, without our windows', async () => {
  const requested = Date.now();
  const recorder = await record('screen:');
  const start = await pointerPlace(program);
  const started = Date.now();
  // The last field is left out: the recording window hides what it looks like before a click.
  const clicked = Array.from({ length: 11 }, (_, field) => field);
  for (const field of clicked) {
    await clickField(field);
    await waitForSteps(recorder, field + 1);
  }
  const seconds = (Date.now() - started) / 1000;
  const guide = await finishRecording(program);
  const secondsUntilFinished = (Date.now() - started) / 1000;
  const steps = await stepsOf(guide);

  expect(steps).toHaveLength(clicked.length);
  for (const [field, { picture, mark }] of steps.entries()) {
    const place = fields.placeIn(field);
    expect([picture.width, picture.height]).toEqual([1920, 1080]);
    expect(mark?.x).toBeCloseTo(place.x, 0);
    expect(mark?.y).toBeCloseTo(place.y, 0);
    const black = new Set(clicked.slice(0, field));
    expect
      .soft(fields.differences(picture, screenOrigin, [place, start], black), `step ${field + 1}`)
      .toEqual([]);
  }

  const file = join(program.userData, `${started}.webm`);
  await saveVideo(guide, file);
  const wanted = ['-v', 'error', '-of', 'json', '-show_entries'];
  const entries = 'stream=codec_name,width,height:packet=pts_time';
  const { stdout } = await run('ffprobe', [...wanted, entries, file]);
  const { streams, packets } = JSON.parse(stdout);
  expect(streams).toEqual([{ codec_name: 'vp9', width: 1920, height: 1080 }]);
  const duration = Number(packets.at(-1).pts_time);
  expect(duration).toBeGreaterThan(seconds - 2);
  expect(duration).toBeLessThan(secondsUntilFinished + (started - requested) / 1000);
});

test('active window: pictures are cropped to it, and Enter shows the moment before it, without a mark', async () => {
  const { note, xid } = await openNote();
  // Chromium records no dialog.
  expect(await offeredWindows()).toEqual(['Fields']);
  const recorder = await record('screen:', 'Capture active window', 'Capture with Enter key');
  const placed = await program.run('xwininfo', '-id', xid);
  const valueOf = (name: string) => Number(new RegExp(`${name}: +(-?\\d+)`).exec(placed)?.[1]);
  const frame = await program.run('xprop', '-id', xid, '_NET_FRAME_EXTENTS');
  const [left = 0, right = 0, top = 0, bottom = 0] = (frame.match(/\d+/g) ?? []).map(Number);
  const corner = {
    x: valueOf('Absolute upper-left X') - left,
    y: valueOf('Absolute upper-left Y') - top,
  };
  const size = [valueOf('Width') + left + right, valueOf('Height') + top + bottom];

  await clickAsPerson(program, { x: corner.x + 40, y: corner.y + 50 });
  await waitForSteps(recorder, 1);
  const field = fields.placeIn(0);
  await clickField(0);
  await waitForSteps(recorder, 2);
  await pressEnterAsPerson(program);
  await fields.waitUntilShown(enterField, true);
  await waitForSteps(recorder, 3);
  const steps = await stepsOf(await finishRecording(program));
  note.kill();

  expect(steps.map(({ picture }) => [picture.width, picture.height])).toEqual([
    size,
    [1920, 1080],
    [1920, 1080],
  ]);
  expect(steps[0]?.mark?.x).toBeCloseTo(40, 0);
  expect(steps[0]?.mark?.y).toBeCloseTo(50, 0);
  expect(steps[1]?.mark?.x).toBeCloseTo(field.x, 0);
  expect(steps[2]?.mark).toBeUndefined();
  const beforeEnter =
    steps[2] && fields.differences(steps[2].picture, screenOrigin, [field], new Set([0]));
  expect(beforeEnter).toEqual([]);
});

test.each([
  ['the active window', 'screen:'],
  ['a single window', 'window:'],
])('%s: a click that opens a dialog shows the window that was clicked', async (_name, source) => {
  const { note, xid } = await openNote();
  await program.run('xdotool', 'windowunmap', '--sync', xid);
  const recorder = await record(source, 'Capture active window');
  const centre = ['mousemove', '960', '540', 'sleep', '0.4'];
  // The dialog opens where the click was, sooner than the program can ask for the active window.
  const click = ['mousedown', '1', 'mouseup', '1', 'windowmap', xid, 'windowactivate', xid];
  await program.run('xdotool', ...centre, ...click);
  await waitForSteps(recorder, 1);
  note.kill();
  const [step] = await stepsOf(await finishRecording(program));
  expect(step?.picture.width).toBe(1920);
});

test('the circle that marks a click lets the next one through', async () => {
  await record('screen:');
  const { x, y, width } = fields.area;
  const border = { x: x + width / 4, y: y + 50 };
  await clickAsPerson(program, { ...border, x: border.x - 15 });
  await poll('the circle', async () =>
    (await program.windows()).find(({ url, visible }) => visible && url.startsWith('data:')),
  );
  // It is on the screen for half a second.
  await sleep(250);
  await program.clickAt(border.x + 15, border.y);
  await fields.waitUntilShown(1, true);
  expect((await finishRecording(program)).steps).not.toEqual([]);
});

test('quitting from the tray, answered "No": the recording goes on behind the hidden main window', async () => {
  const recorder = await record('screen:');
  const main = await program.page('index.html');
  await program.chooseInTray('Cerrar');
  await main.getByText('All captured steps will be deleted.').waitFor();
  await program.click(main.getByRole('button', { name: 'No', exact: true }));
  await fields.waitUntilShown(5, false);
  await clickField(5);
  await waitForSteps(recorder, 1);
  expect((await finishRecording(program)).steps).toHaveLength(1);
});

test('window: pictures show the moment before each click, clicks outside are ignored, closing it ends the recording', async () => {
  const recorder = await record(`window:${fields.xid}:`);
  const start = await pointerPlace(program);
  const clicked = [5, 6, 0, 9, 3, 1];
  const places = clicked.map((field) => fields.placeIn(field));
  for (const [index, field] of clicked.entries()) {
    await clickField(field);
    await waitForSteps(recorder, index + 1);
  }
  await clickAsPerson(program, { x: 500, y: 5 });
  await expect
    .poll(() => program.output)
    .toMatch(/ignored: the (press was outside|recorded window)/);
  const steps = await stepsOf(await finishRecording(program, () => fields.close()));
  expect(steps).toHaveLength(clicked.length);
  for (const [index, { picture, mark }] of steps.entries()) {
    const { x, y } = places[index] ?? fields.area;
    // Streams have an even number of lines, windows may have one more.
    expect(mark?.x).toBeCloseTo(x - fields.area.x, -0.5);
    expect(mark?.y).toBeCloseTo(y - fields.area.y, -0.5);
    const done = new Set(clicked.slice(0, index));
    expect(fields.differences(picture, fields.area, [...places, start], done)).toEqual([]);
  }
  expect(await offeredWindows()).toEqual([]);
});
