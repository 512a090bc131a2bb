/*
 * Runs the program on a display, clicks there as a person would, and checks the recorded steps,
 * their pictures and marks, and the saved video. One program and one signed-in person serve all
 * the tests, while each test gets a new window of fields. A test starts with `record`, clicks
 * through `click`, and receives its steps from `finishRecording`. The pictures are then compared
 * with the fields that were clicked before each step, so a picture taken too late does not match.
 */
import { execFile } from 'node:child_process';
import { availableParallelism, loadavg } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { promisify } from 'node:util';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import type { Point } from '#model/geometry';
import { spawnBound } from '#scripts/display.mjs';
import { poll } from '#standin/electron/poll';
import { type Program, startProgram } from './driver';
import { Fields } from './fields';
import { clickCalmly, finishRecording, saveVideo, startRecording } from './recorder';
import { createPerson, type Person } from './person';

/**
 * Rejects when the command exits with an error, so a video that ffprobe cannot read fails the test
 * here, before any JSON is parsed.
 */
const run = promisify(execFile);
/**
 * A person holds a button for 80 ms, and what a click does shows when it is let go. On a machine with more to do
 * than processors everything takes longer, the picture too.
 */
const hold = () => ((loadavg()[0] ?? 0) < availableParallelism() ? 80 : 400);

let program: Program;
let ann: Person;
let fields: Fields;

beforeAll(async () => {
  program = await startProgram();
  ann = await createPerson(program, { lang: 'en' });
  await ann.signIn();
});
// Vitest runs the returned function after each test. The last test has closed its fields by then,
// so `close` must bear a second call.
beforeEach(async () => {
  fields = await Fields.open(program.display);
  return () => fields.close();
});
// The optional calls matter when the setup fails halfway: without a person or a program, the
// clean-up still gets through.
afterAll(async () => {
  await ann?.close();
  await program?.stop();
});

/**
 * The hold is worked out anew for each click, so a machine that becomes busy during a test gets
 * the longer one from then on.
 */
const click = (place: Point) => clickCalmly(program, place, hold());
const record = (source: string, ...options: string[]) => startRecording(program, source, options);
const offeredWindows = async () => {
  const main = await program.page('index.html');
  return main.locator('[data-source^="window:"]').allInnerTexts();
};

// A moment can be missed while other tests begin; a fault in the timing misses it every time.
test(
  'each click on a screen keeps the moment before it, and nothing of the program',
  { retry: 2 },
  async () => {
    await record('screen:');
    // Counts the recording as begun one second before `record` returned, as an estimate for the
    // length of the video below.
    const started = Date.now() - 1000;
    for (let field = 0; field < 12; field++) {
      await click(fields.placeIn(field));
    }
    const seconds = (Date.now() - started) / 1000;
    const steps = await finishRecording(program);

    expect(steps).toHaveLength(12);
    // Grows only after a step has been compared: the picture of field 3 is checked against 0, 1
    // and 2 as done, with 3 still untouched.
    const done = new Set<number>();
    for (const [field, { picture, mark }] of steps.entries()) {
      const place = fields.placeIn(field);
      expect([picture.width, picture.height]).toEqual([1920, 1080]);
      expect(mark?.x).toBeCloseTo(place.x, 0);
      expect(mark?.y).toBeCloseTo(place.y, 0);
      expect(fields.differences(picture, { x: 0, y: 0 }, [place], done)).toEqual([]);
      done.add(field);
    }

    const file = join(program.userData, `${started}.webm`);
    await saveVideo(program, file);
    const wanted = ['-v', 'error', '-of', 'json', '-show_entries'];
    const entries = 'stream=codec_name,width,height:packet=pts_time';
    const { stdout } = await run('ffprobe', [...wanted, entries, file]);
    const { streams, packets } = JSON.parse(stdout);
    expect(streams).toEqual([{ codec_name: 'vp9', width: 1920, height: 1080 }]);
    // If the twelve clicks take 10 s, `seconds` is 11, and the last packet must lie between 9 s
    // and 13 s.
    expect(Math.abs(Number(packets.at(-1).pts_time) - seconds)).toBeLessThan(2);
  },
);

test('the active window alone, of a GTK program too, and Enter without a mark', async () => {
  const note = spawnBound(
    'zenity',
    ['--info', '--title=Note', '--text=Press a button', '--width=400'],
    {
      stdio: 'ignore',
      env: { ...process.env, DISPLAY: program.display },
    },
  );
  // A search that fails counts as empty text, and that becomes undefined, which stands for a
  // window that is not there yet.
  const xid = await poll('the note', async () => {
    const search = program.run('xdotool', 'search', '--onlyvisible', '--name', '^Note$');
    return (await search.catch(() => '')).trim() || undefined;
  });
  await record('screen:', 'Capture active window', 'Capture with Enter key');
  // Chromium records no dialog.
  await expect.poll(offeredWindows).toEqual(['Fields']);
  const placed = await program.run('xwininfo', '-id', xid);
  // Accepts negative positions. A name that is missing from the output gives NaN, which no later
  // comparison lets through.
  const valueOf = (name: string) => Number(new RegExp(`${name}: +(-?\\d+)`).exec(placed)?.[1]);
  const frame = await program.run('xprop', '-id', xid, '_NET_FRAME_EXTENTS');
  // The property lists its numbers in the order left, right, top, bottom. A window without it has
  // no digits here, and all four stay 0.
  const [left = 0, right = 0, top = 0, bottom = 0] = (frame.match(/\d+/g) ?? []).map(Number);
  // xwininfo measures the content without the frame. With content at 700, 500 and a frame of 1 at
  // the left and 24 at the top, the outer corner is 699, 476.
  const corner = {
    x: valueOf('Absolute upper-left X') - left,
    y: valueOf('Absolute upper-left Y') - top,
  };
  const size = [valueOf('Width') + left + right, valueOf('Height') + top + bottom];

  await click({ x: corner.x + 40, y: corner.y + 50 });
  const field = fields.placeIn(0);
  // This press makes the fields the active window, so the picture size changes from that of the
  // note to the whole 1920 by 1080.
  await click(field);
  await program.run('xdotool', 'key', 'Return');
  await sleep(500);
  const steps = await finishRecording(program);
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
});

test('a window alone: the moment before each click, no press beside it, and the end with its closing', async () => {
  await record(`window:${fields.xid}:`);
  await expect.poll(offeredWindows).toEqual(['Fields']);
  // The order is mixed on purpose of the check: a step's index differs from its field, so steps in
  // a wrong order cannot match.
  const clicked = [5, 6, 0, 9, 3, 1];
  const places = clicked.map((field) => fields.placeIn(field));
  // A slow stream may still show the pointer where the recording was started.
  const { x: firstX, y: firstY } = fields.placeIn(5);
  await program.run('xdotool', 'mousemove', String(firstX), String(firstY));
  await sleep(500);
  for (const place of places) await click(place);
  // Lies beside the recorded window. The number of steps below stays at six only if this press is
  // left out.
  await click({ x: 500, y: 5 });
  const steps = await finishRecording(program, () => fields.close());
  expect(steps).toHaveLength(clicked.length);
  for (const [index, { picture, mark }] of steps.entries()) {
    const { x, y } = places[index] ?? fields.area;
    // Streams have an even number of lines, windows may have one more.
    expect(mark?.x).toBeCloseTo(x - fields.area.x, -0.5);
    // A precision of -0.5 allows a difference of up to about 1.58 pixels, where 0 would allow only
    // half a pixel.
    expect(mark?.y).toBeCloseTo(y - fields.area.y, -0.5);
    // For the third step, index 2, these are fields 5 and 6; field 0 is the one being pressed.
    const done = new Set(clicked.slice(0, index));
    expect(fields.differences(picture, fields.area, places, done)).toEqual([]);
  }
  await expect.poll(offeredWindows).toEqual([]);
});
