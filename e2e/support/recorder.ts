import { execFileSync } from 'node:child_process';
import { writeFile } from 'node:fs/promises';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { PNG } from 'pngjs';
import type { Point } from '#model/geometry';
import { type Guide, stepPicture } from '#model/guide/guide';
import { unpack } from '#page/guides/testing/packed';
import { poll } from '#standin/electron/poll';
import type { Program } from './driver';
import { libraryAccess } from './signed-in';
import { waitForView } from './views';

/**
 * The pace of a person. The pointer rests before a press, and the program takes presses less than 400 ms apart
 * for a double click. `RECORDING_REST_MS` slows the journeys down for trials on an overloaded machine.
 */
const restMs = Number(process.env.RECORDING_REST_MS ?? 350);
const holdMs = 80;

export async function clickAsPerson(program: Program, { x, y }: Point): Promise<void> {
  await program.run('xdotool', 'mousemove', String(x), String(y));
  await sleep(restMs);
  await program.clickAt(x, y, { hold: holdMs });
}

export async function pressEnterAsPerson(program: Program): Promise<void> {
  await sleep(restMs + holdMs);
  await program.press('Return');
}

/**
 * Where the pointer is. Call it before the first click of a recording: on an overloaded machine Chromium captures so
 * rarely that the first picture still shows the pointer there.
 */
export async function pointerPlace(program: Program): Promise<Point> {
  const place = await program.run('xdotool', 'getmouselocation');
  const [, x, y] = /x:(\d+) y:(\d+)/.exec(place) ?? [];
  return { x: Number(x), y: Number(y) };
}

/** Waits until the recording window counts this many steps. */
export async function waitForSteps(recorder: Page, count: number): Promise<void> {
  await recorder.locator(`[data-steps="${count}"]`).waitFor({ state: 'attached' });
}

/** Opens the source picker through the New menu, and waits for its sources. */
export async function openPicker(program: Program): Promise<Page> {
  await program.run('wmctrl', '-a', 'VELDO');
  const main = await program.page('index.html');
  // The guide of an earlier recording may still be open.
  if (await main.locator('[data-view="viewer"]').count())
    await program.click(main.getByRole('button', { name: 'Back to Library' }).first());
  await program.click(main.locator('#tutorial-create-new-guide'));
  await program.click(main.locator('#tutorial-record-screen'));
  await main.locator('#tutorial-source-picker-list').waitFor();
  return main;
}

/**
 * Starts a recording from the main window, and waits until it captures clicks.
 * @param source the prefix of the source's id
 * @param options labels of the picker's switches to turn on; all others are turned off
 */
export async function startRecording(
  program: Program,
  source: string,
  options: readonly string[] = [],
): Promise<Page> {
  const main = await openPicker(program);
  for (const option of await main.getByRole('dialog').getByRole('switch').all()) {
    const isWanted = options.includes((await option.getAttribute('aria-label')) ?? '');
    if ((await option.isChecked()) !== isWanted)
      await program.click(option.and(main.locator(':enabled')));
  }
  const before = program.output.length;
  await program.click(main.locator(`[data-source^="${source}"]`));
  await poll('the recording', () => /Recording \S+ on/.exec(program.output.slice(before))?.[0]);
  const recorder = await program.page('view=recorder');
  await recorder.getByRole('button', { name: 'Finish', disabled: false }).waitFor();
  return recorder;
}

export interface Step {
  readonly picture: PNG;
  readonly mark: Point | undefined;
}

/** Presses "Finish". */
export async function pressFinish(program: Program): Promise<void> {
  const recorder = await program.page('view=recorder');
  await program.click(recorder.getByRole('button', { name: 'Finish' }));
}

/** Ends the recording, waits until its guide is open, and returns that guide as it is stored. */
export async function finishRecording(program: Program, end = pressFinish): Promise<Guide> {
  const main = await program.page('index.html');
  const { readGuideIds, readGuideById } = await libraryAccess(main);
  const before = await readGuideIds();
  await end(program);
  // A hundred pictures take a while on a busy machine.
  const id = await poll(
    'the new guide',
    async () => (await readGuideIds()).find((other) => !before.includes(other)),
    { limit: 120_000 },
  );
  await waitForView(main, 'viewer');
  return unpack<Guide>(await readGuideById(id));
}

/** Each step's picture, decoded, and its mark in pixels. */
export function stepsOf(guide: Guide): Promise<Step[]> {
  return Promise.all(
    guide.steps.map(async (step) => {
      const picture = await decodeJpeg(stepPicture(guide, step));
      const { clickPoint: click } = step;
      const mark = click ? { x: click.x * picture.width, y: click.y * picture.height } : undefined;
      return { picture, mark };
    }),
  );
}

async function decodeJpeg(picture: Blob | undefined): Promise<PNG> {
  if (!picture) throw new Error('The step has no picture.');
  const input = new Uint8Array(await picture.arrayBuffer());
  // The quality "1" only makes the PNG quick to write.
  const args = ['jpeg:-', '-quality', '1', 'png24:-'];
  return PNG.sync.read(execFileSync('convert', args, { input, maxBuffer: Infinity }));
}

/** Writes the guide's first video to a file. */
export async function saveVideo({ videoFiles = [] }: Guide, file: string): Promise<void> {
  const [video] = videoFiles;
  if (!(video instanceof File)) throw new Error('The guide has no video.');
  await writeFile(file, new Uint8Array(await video.arrayBuffer()));
}
