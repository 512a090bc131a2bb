/*
 * Follows one person through sign-in, a long list, a long guide, typing and saving, and reports
 * each stage. The order matters: typing in the empty sign-in form gives the yardstick for later
 * typing, and the library is seeded before signing in so that the list has everything to show. The
 * watchers for clicks, keys and pauses are started before the action they measure and awaited
 * after it.
 */
import type { Page } from 'playwright-core';
import { startProgram } from '../../e2e/support/driver';
import { pngPicture, type GuideDraft } from '../../e2e/support/guides';
import { injectModule } from '../../e2e/support/inject-module';
import { createPerson } from '../../e2e/support/person';
import { seedLibrary } from '../../e2e/support/signed-in';
import { keyPressesToPaint } from '../support/key-to-paint';
import { median, report } from '../support/report';
import { timeUntilVisible } from '../support/time-until-visible';

const OPEN_LIMIT_MS = 300;
const PAUSE_LIMIT_MS = 100;

/**
 * From signing in to a list of 2,000 guides of 30 steps; then, in a guide of 200 steps with as many screenshots,
 * from a key press to its paint, and the longest pause of the page while the guide is saved.
 */
export default async function measure(): Promise<void> {
  const program = await startProgram();
  try {
    const page = await program.page();
    const person = await createPerson(program, { lang: 'en' });
    await program.click(page.getByLabel('Email'));
    // Taken before the library exists, so these key presses show what typing costs on a page with
    // little to do.
    const plainField = await keyPressesToPaint(program, page);
    await seedLibrary(page, person.uid, { guides: library() });
    // Armed before signing in, so that the key press it counts from is not missed. The hundredth
    // entry stands for a list that is filled, not merely begun.
    const listed = timeUntilVisible(page, 'keydown', 'main li:nth-child(100)');
    await person.signIn();
    const took = await listed;
    const { moveAndList } = await injectModule<{
      moveAndList: (userId: string, ids: string[]) => number;
    }>(page, 'page/guides/testing/bare-move.ts');
    report('sign-in to a list of 2,000 guides', took, {
      yardstick: { name: 'the store alone', value: await moveAndList(person.uid, []) },
    });

    const opened = timeUntilVisible(page, 'click', 'main article');
    // The first entry has to be the guide of 200 steps, which library() puts at the head of its
    // list.
    await program.click(page.locator('main li button').first());
    report('click to a guide of 200 steps', await opened, { limit: OPEN_LIMIT_MS });
    await page.waitForTimeout(2000);
    const title = page.getByTitle('Edit title');
    await program.click(title);
    reportTyping('the title of the guide', await keyPressesToPaint(program, page), plainField);
    await program.click(page.getByRole('button', { name: 'Edit step' }).first());
    reportTyping('the title of a step', await keyPressesToPaint(program, page), plainField);

    // Locating the button blocks the page, so do it before measuring.
    const { x, y } = await program.placeOf(page.getByRole('button', { name: 'Save', exact: true }));
    // Not awaited yet: the three seconds of watching must already be running when the click on
    // Save comes.
    const pause = longestPause(page);
    await program.clickAt(x, y);
    report('longest pause of the page while the guide is saved', await pause, {
      limit: PAUSE_LIMIT_MS,
    });
    await person.close();
  } finally {
    await program.stop();
  }
}

/**
 * Builds 2,000 guides: one with 200 illustrated steps and 1,999 with 30 plain steps, about 60,000
 * steps in all. The picture is encoded once and its bytes are copied into 200 Blobs. The 50 tags
 * recur, so each belongs to about 40 guides.
 */
function library(): GuideDraft[] {
  const steps = (length: number) =>
    Array.from({ length }, (_, index) => ({
      title: `Step ${index} of this guide`,
      description: '<p>Press <b>Save</b> and wait until the window has closed.</p>',
      clickPoint: { x: 0.5, y: 0.5 },
    }));
  const picture = pngPicture({ width: 1920, height: 1080 });
  // Separate Blobs, so that each is stored and decoded by itself.
  const illustrated = steps(200).map((step) => ({
    ...step,
    picture: new Blob([picture], { type: picture.type }),
  }));
  const others = Array.from({ length: 1999 }, (_, index) => ({
    title: `Guide ${index}`,
    description: '<p>What this guide is for.</p>',
    tags: ['one', `tag ${index % 50}`],
    steps: steps(30),
  }));
  return [{ title: 'Long guide', steps: illustrated }, ...others];
}

/**
 * Compares like with like: the median with the median of the plain field, and the longest paint
 * with its longest, so that a single slow key press is not hidden by the median.
 */
function reportTyping(where: string, paints: number[], plainField: number[]): void {
  const name = 'in the sign-in form';
  report(`key press to paint in ${where}, median`, median(paints), {
    yardstick: { name, value: median(plainField) },
  });
  report(`key press to paint in ${where}, longest`, Math.max(...paints), {
    yardstick: { name, value: Math.max(...plainField) },
  });
}

/** The longest time for which the page is blocked during the next three seconds. */
function longestPause(page: Page): Promise<number> {
  return page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        const start = performance.now();
        let [last, longest] = [start, 0];
        // Timers cannot run while the page is busy, so the gap between two ticks shows the pause:
        // a task of 120 ms makes a gap of at least 120 ms. An idle page still shows a few
        // milliseconds, as browsers delay nested timers.
        const tick = () => {
          const now = performance.now();
          longest = Math.max(longest, now - last);
          last = now;
          // Checked after the gap is recorded, so a pause that reaches past the third second still
          // counts in full.
          if (now - start < 3000) setTimeout(tick);
          else resolve(longest);
        };
        tick();
      }),
  );
}
