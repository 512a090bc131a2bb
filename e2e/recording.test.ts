import { execFile } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { availableParallelism, loadavg } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { promisify } from 'node:util';
import { PNG } from 'pngjs';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import type { Point } from '#model/capture/geometry';
import { spawnBound } from '#scripts/display.mjs';
import { poll } from '#standin/electron/poll';
import { type Program, startProgram } from './driver';
import { Fields } from './fields';
import { createPerson, type Person } from './person';

const run = promisify(execFile);
/**
 * A person holds a button for 80 ms, and what a click does shows when it is let go. On a machine with more to do
 * than processors everything takes longer, the picture too.
 */
const hold = (loadavg()[0] ?? 0) < availableParallelism() ? 80 : 400;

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

const onDisplay = (command: string, ...values: string[]) =>
  run(command, values, { env: { ...process.env, DISPLAY: program.display } });

/** Clicks as a person does, whose pointer rests before. */
async function click({ x, y }: Point): Promise<void> {
  await onDisplay('xdotool', 'mousemove', String(x), String(y));
  await sleep(100);
  await program.clickAt(x, y, { hold });
  await sleep(350);
}

/** Starts a recording from the main window, and waits until clicks count. */
async function record(source: 'screen' | 'window', ...options: string[]): Promise<void> {
  await onDisplay('wmctrl', '-a', 'VELDO');
  const main = await program.page('index.html');
  await program.click(main.getByRole('button', { name: 'Refresh' }));
  for (const option of options) await program.click(main.getByLabel(option));
  const before = program.output.length;
  const id = source === 'screen' ? 'screen:' : `window:${fields.xid}:`;
  await program.click(main.locator(`[data-source^="${id}"]`));
  await poll('the recording', () => /Recording \S+ on/.exec(program.output.slice(before))?.[0]);
  const recorder = await program.page('view=recorder');
  await recorder.getByRole('button', { name: 'Finish' }).waitFor();
  await sleep(1000);
}

interface Step {
  readonly picture: PNG;
  readonly mark: Point | undefined;
}

/** Ends the recording, and takes what has arrived in the main window. */
async function finish(): Promise<{ steps: Step[]; video: Buffer }> {
  const main = await program.page('index.html');
  const videoAddress = () => main.evaluate(() => document.querySelector('video')?.src);
  const before = await videoAddress();
  const recorder = await program.page('view=recorder');
  await program.click(recorder.getByRole('button', { name: 'Finish' }));
  await poll(
    'the recording in the main window',
    async () => (await videoAddress()) !== before || undefined,
  );
  const found = await main.evaluate(async () => {
    const bytes = async (address: string) => {
      const reader = new FileReader();
      reader.readAsDataURL(await (await fetch(address)).blob());
      await new Promise((resolve) => reader.addEventListener('load', resolve));
      return String(reader.result).replace(/^.*,/, '');
    };
    const steps = [...document.querySelectorAll('figure')].map(async (figure) => {
      const mark = figure.querySelector('i')?.style;
      return {
        picture: await bytes(figure.querySelector('img')?.src ?? ''),
        mark: mark && { x: parseFloat(mark.left) / 100, y: parseFloat(mark.top) / 100 },
      };
    });
    const video = await bytes(document.querySelector('video')?.src ?? '');
    return { steps: await Promise.all(steps), video };
  });
  return {
    steps: found.steps.map(({ picture, mark }) => {
      const png = PNG.sync.read(Buffer.from(picture, 'base64'));
      return { picture: png, mark: mark && { x: mark.x * png.width, y: mark.y * png.height } };
    }),
    video: Buffer.from(found.video, 'base64'),
  };
}

// A moment can be missed while other tests begin; a fault in the timing misses it every time.
test(
  'each click on a screen keeps the moment before it, and nothing of the program',
  {
    retry: 2,
  },
  async () => {
    await record('screen');
    const started = Date.now() - 1000;
    for (let field = 0; field < 12; field++) {
      const { x, y } = fields.placeIn(field);
      await program.clickAt(x, y, { hold });
      await sleep(450);
    }
    const seconds = (Date.now() - started) / 1000;
    const { steps, video } = await finish();

    expect(steps).toHaveLength(12);
    const done = new Set<number>();
    for (const [field, { picture, mark }] of steps.entries()) {
      const place = fields.placeIn(field);
      expect([picture.width, picture.height]).toEqual([1920, 1080]);
      expect(mark?.x).toBeCloseTo(place.x, 0);
      expect(mark?.y).toBeCloseTo(place.y, 0);
      expect(fields.differences(picture, { x: 0, y: 0 }, place, done)).toEqual([]);
      done.add(field);
    }

    const file = join(program.userData, 'recording.webm');
    writeFileSync(file, video);
    const wanted = ['-v', 'error', '-of', 'json', '-show_entries'];
    const entries = 'stream=codec_name,width,height:packet=pts_time';
    const { stdout } = await run('ffprobe', [...wanted, entries, file]);
    const { streams, packets } = JSON.parse(stdout);
    expect(streams).toEqual([{ codec_name: 'vp9', width: 1920, height: 1080 }]);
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
  const xid = await poll('the note', async () => {
    const { stdout } = await onDisplay(
      'xdotool',
      'search',
      '--onlyvisible',
      '--name',
      '^Note$',
    ).catch(() => ({ stdout: '' }));
    return stdout.trim() || undefined;
  });
  await record('screen', 'Capture active window', 'Capture with Enter key');
  const { stdout } = await onDisplay('xwininfo', '-id', xid);
  const valueOf = (name: string) => Number(new RegExp(`${name}: +(-?\\d+)`).exec(stdout)?.[1]);
  const frame = (await onDisplay('xprop', '-id', xid, '_NET_FRAME_EXTENTS')).stdout;
  const [left = 0, right = 0, top = 0, bottom = 0] = (frame.match(/\d+/g) ?? []).map(Number);
  const corner = {
    x: valueOf('Absolute upper-left X') - left,
    y: valueOf('Absolute upper-left Y') - top,
  };
  const size = [valueOf('Width') + left + right, valueOf('Height') + top + bottom];

  await click({ x: corner.x + 40, y: corner.y + 50 });
  const field = fields.placeIn(0);
  await click(field);
  await onDisplay('xdotool', 'key', 'Return');
  await sleep(500);
  const { steps } = await finish();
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

test('a window alone: its own picture, and no press beside it', async () => {
  await record('window');
  const place = fields.placeIn(5);
  await click(place);
  await click({ x: place.x, y: 5 });
  const { steps } = await finish();
  expect(steps).toHaveLength(1);
  const [step] = steps;
  expect(step?.mark?.x).toBeCloseTo(place.x - fields.area.x, 0);
  expect(step?.mark?.y).toBeCloseTo(place.y - fields.area.y, 0);
  expect(step && fields.differences(step.picture, fields.area, place, new Set())).toEqual([]);
});
