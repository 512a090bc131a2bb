import { existsSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { PNG } from 'pngjs';
import type { Point } from '#model/geometry';
import { poll } from '#standin/electron/poll';
import type { Program } from './driver';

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

/** Waits until the recording window counts this many steps. */
export async function waitForSteps(recorder: Page, count: number): Promise<void> {
  await recorder.locator(`[data-steps="${count}"]`).waitFor({ state: 'attached' });
}

/** Opens the source picker through the New menu, and waits for its sources. */
export async function openPicker(program: Program): Promise<Page> {
  await program.run('wmctrl', '-a', 'VELDO');
  const main = await program.page('index.html');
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
async function pressFinish(program: Program): Promise<void> {
  const recorder = await program.page('view=recorder');
  // On a busy machine a click that must also focus the window can get lost.
  await program.run('wmctrl', '-a', 'VELDO');
  await program.click(recorder.getByRole('button', { name: 'Finish' }));
}

/** Ends the recording, and returns the steps that the main window has received. */
export async function finishRecording(program: Program, end = pressFinish): Promise<Step[]> {
  const main = await program.page('index.html');
  const videoAddress = () => main.evaluate(() => document.querySelector('video')?.src);
  const before = await videoAddress();
  await end(program);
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
    const newest = document.querySelector('video')?.closest('section');
    const steps = [...(newest?.querySelectorAll('figure') ?? [])].map(async (figure) => {
      const mark = figure.querySelector('i')?.style;
      return {
        picture: await bytes(figure.querySelector('img')?.src ?? ''),
        mark: mark && { x: parseFloat(mark.left) / 100, y: parseFloat(mark.top) / 100 },
      };
    });
    return Promise.all(steps);
  });
  return found.map(({ picture, mark }) => {
    const png = PNG.sync.read(Buffer.from(picture, 'base64'));
    return { picture: png, mark: mark && { x: mark.x * png.width, y: mark.y * png.height } };
  });
}

/** Saves the video of the last recording with the button below it. */
export async function saveVideo(program: Program, file: string): Promise<void> {
  const main = await program.page('index.html');
  await program.click(main.getByRole('link', { name: 'Download Video' }).first());
  await (await program.dialog()).answer(file);
  await poll('the video', () => existsSync(file) || undefined);
}
