/*
 * Moves the opacity slider of the template designer over a drawn design and then over a large
 * photo, timing the redraws, while a listener counts the requests that carry writes to the cloud.
 * The same counter serves two reports: the writes during editing, and those in a minute without
 * input. It is reset between them, after a pause that lets the last save finish.
 */
import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { launchSignedIn } from '../../e2e/support/signed-in';
import { median, report } from '../support/report';

const redrawLimitMs = 50;
const stepsEachWay = 18;
const idleMs = 60_000;

/** The template designer: redraws while the opacity moves, and cloud writes while nothing does. */
export default async function settings(): Promise<void> {
  const { program, page, stop } = await launchSignedIn();
  try {
    let writes = 0;
    page.on('request', (request) => {
      if (request.url().includes('/Write/') && request.postData()?.includes('writes')) writes++;
    });
    await page.getByRole('button', { name: 'Settings' }).click();
    await page.getByRole('button', { name: 'Create', exact: true }).click();
    await page.getByRole('button', { name: 'Waves' }).click();
    report('opacity of a design, to paint', await moveOpacity(page), { limit: redrawLimitMs });

    const photo = join(program.userData, 'photo.jpg');
    // Draws a single frame of 4000 by 3000 points, which makes 12 megapixels. The ffmpeg program
    // has to be installed.
    execFileSync('ffmpeg', [
      '-v',
      'error',
      '-f',
      'lavfi',
      '-i',
      'mandelbrot=s=4000x3000',
      '-frames:v',
      '1',
      photo,
    ]);
    await page.locator('#cover-background input[type=file]').setInputFiles(photo);
    await page.getByRole('button', { name: 'Add Image', pressed: true }).waitFor();
    report('opacity of a 12 MP photo, to paint', await moveOpacity(page), { limit: redrawLimitMs });

    // The last bake and its save come first.
    await page.waitForTimeout(5000);
    // The yardstick is 72: two calls of moveOpacity, each with 18 steps to the left and 18 to the
    // right.
    report('cloud writes while editing', writes, {
      unit: 'requests',
      yardstick: { name: 'one for each step of the slider', value: 4 * stepsEachWay },
    });
    writes = 0;
    await page.waitForTimeout(idleMs);
    report('cloud writes in an untouched minute', writes, { unit: 'requests', limit: 0 });
  } finally {
    await stop();
  }
}

/** Returns the median time from a step of the slider to the next painted frame. */
async function moveOpacity(page: Page): Promise<number> {
  const slider = page.getByRole('slider', { name: 'Opacity' });
  // The handle leaves the array in the page, where the listener goes on filling it during the key
  // presses. Its contents are copied out only at the end.
  const times = await slider.evaluateHandle((element) => {
    const paints: number[] = [];
    // A frame callback runs before its frame is painted, so the timer inside it puts the reading
    // after that. The event's timeStamp uses the same clock as performance.now().
    element.addEventListener('input', ({ timeStamp }) =>
      requestAnimationFrame(() => setTimeout(() => paints.push(performance.now() - timeStamp))),
    );
    return paints;
  });
  for (const key of ['ArrowLeft', 'ArrowRight'])
    for (let step = 0; step < stepsEachWay; step++) await slider.press(key, { delay: 20 });
  return median(await times.jsonValue());
}
