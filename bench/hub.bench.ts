/*
 * Fills the databases of a new person directly, then follows that person through sign-in, the
 * opening of the longest guide, typing in two titles and saving, and prints a time for each. The
 * watchers run inside the page and are started before the input they time, with their promises
 * awaited afterwards. This keeps the driver's own delays out of the figures.
 */
import type { Page } from 'playwright-core';
import { type Program, startProgram } from '../e2e/driver';
import { createPerson } from '../e2e/person';
import { median } from './median';

const ms = (time: number) => `${Math.round(time)} ms`;

/**
 * From signing in to a list of 2,000 guides of 30 steps; then, in a guide of 200 steps with as many screenshots,
 * from a key press to its paint, and the longest pause of the page while the guide is saved.
 */
export default async function measure(): Promise<void> {
  const program = await startProgram();
  try {
    const page = await program.page();
    const person = await createPerson(program, { lang: 'en' });
    // Needs the person's uid as the guides' owner, and has to end before the sign-in that lists
    // them.
    await fill(page, person.uid);
    // The selector matches only when entry 2000 exists, so a list that is shown in part does not
    // end the timing.
    const listed = until(page, 'keydown', 'main li:nth-child(2000)');
    await person.signIn();
    console.log(`sign-in to a list of 2,000 guides: ${ms(await listed)}`);

    const opened = until(page, 'click', 'main input');
    // Counts on the long guide being listed first; it has the latest creation time of all.
    await program.click(page.locator('main li button').first());
    console.log(`click to a guide of 200 steps: ${ms(await opened)}`);
    // Lets work that the opening has set off die down before the typing is timed.
    await page.waitForTimeout(2000);
    const title = page.getByRole('textbox', { name: 'Edit title' });
    await program.click(title);
    await type(program, page, 'the title of the guide');
    await program.click(page.getByRole('button', { name: 'Edit step' }).first());
    await type(program, page, 'the title of a step');

    // The search for a button is a pause of its own.
    const { x, y } = await program.placeOf(page.getByRole('button', { name: 'Save', exact: true }));
    // Started without waiting, so that it is already ticking when the click arrives.
    const pause = longestPause(page);
    await program.clickAt(x, y);
    console.log(`longest pause of the page while the guide is saved: ${ms(await pause)}`);
    await person.close();
  } finally {
    await program.stop();
  }
}

/** Writes the guides as the program keeps them. */
function fill(page: Page, userId: string): Promise<void> {
  // The owner is passed as an argument because the function runs in the page, where this module's
  // variables do not exist.
  return page.evaluate(async (owner) => {
    const open = (name: string) =>
      new Promise<IDBDatabase>((resolve) => {
        // Opens the database at its present version and creates no stores, so the program must
        // have set them up already.
        const request = indexedDB.open(name);
        request.onsuccess = () => resolve(request.result);
      });
    const write = async (name: string, store: string, values: (into: IDBObjectStore) => void) => {
      const database = await open(name);
      // Waits for the whole transaction and not for single requests, so the data is committed on
      // return. The callback must make its requests at once, as an idle transaction closes by
      // itself.
      await new Promise((resolve) => {
        const transaction = database.transaction(store, 'readwrite');
        transaction.oncomplete = resolve;
        values(transaction.objectStore(store));
      });
      // A connection left open would block a later upgrade or deletion of the database.
      database.close();
    };
    const guide = (id: number, steps: number, title: string, hasPictures: boolean) => ({
      id: `guide_${id}`,
      userId: owner,
      title,
      description: '<p>What this guide is for.</p>',
      createdAt: new Date(id * 1e9).toISOString(),
      tags: ['one', `tag ${id % 50}`],
      history: [],
      steps: Array.from({ length: steps }, (_, i) => ({
        id: `step_${i}`,
        title: `Step ${i} of this guide`,
        description: '<p>Press <b>Save</b> and wait until the window has closed.</p>',
        frameIndex: hasPictures ? i : null,
        clickPoint: { x: 0.5, y: 0.5 },
      })),
      frames: hasPictures
        ? Array.from({ length: steps }, (_, i) => ({
            sourceImage: { media: `picture ${i}` },
            annotations: [],
          }))
        : [],
      renderedFrames: hasPictures
        ? Array.from({ length: steps }, (_, i) => ({ media: `picture ${i}` }))
        : [],
    });

    const canvas = new OffscreenCanvas(1920, 1080);
    const context = canvas.getContext('2d');
    if (!context) throw new Error('Nothing to draw on');
    const pictures: Blob[] = [];
    // Makes one picture for each step of the long guide. The canvas is never cleared, so each
    // picture paints 300 random boxes over the one before, and no two are alike.
    for (let picture = 0; picture < 200; picture++) {
      for (let i = 0; i < 300; i++) {
        context.fillStyle = `hsl(${Math.random() * 360} 60% 60%)`;
        context.fillRect(Math.random() * 1920, Math.random() * 1080, 200, 60);
      }
      pictures.push(await canvas.convertToBlob({ type: 'image/png' }));
    }
    // The keys match the media names in the long guide's frames, so picture 7 belongs to step 7.
    await write('veldo-media', 'media', (store) =>
      pictures.forEach((picture, i) => store.put(picture, `picture ${i}`)),
    );
    await write('veldo', 'guides', (store) => {
      // Together with ids 0 to 1998 this makes 2,000 guides. Id 2000 gives a creation time of 2e12
      // ms, later than the 1.998e12 of id 1998.
      store.put(guide(2000, 200, 'Long guide', true));
      for (let id = 0; id < 1999; id++) store.put(guide(id, 30, `Guide ${id}`, false));
    });
  }, userId);
}

/** From the last such event to the first frame that holds an element. */
function until(page: Page, event: 'click' | 'keydown', selector: string): Promise<number> {
  return page.evaluate(
    ([name, wanted]) =>
      new Promise<number>((resolve) => {
        // Zero means that no such event has come yet. Later events overwrite it, so of the keys
        // typed while signing in, the last one before the list appears counts.
        let sent = 0;
        addEventListener(name, ({ timeStamp }) => (sent = timeStamp), true);
        const look = () => {
          if (!sent || !document.querySelector(wanted)?.checkVisibility())
            return requestAnimationFrame(look);
          // The element was found before its frame was painted, so the clock is read at the start
          // of the next frame.
          return requestAnimationFrame(() => resolve(performance.now() - sent));
        };
        look();
      }),
    [event, selector] as const,
  );
}

async function type(program: Program, page: Page, where: string): Promise<void> {
  // Each call collects into an array of its own. The listener of an earlier call keeps running,
  // but its array is no longer read.
  const times = await page.evaluateHandle(() => {
    const paints: number[] = [];
    addEventListener('keydown', ({ timeStamp }) =>
      requestAnimationFrame(() => setTimeout(() => paints.push(performance.now() - timeStamp))),
    );
    return paints;
  });
  for (const letter of 'the quick brown fox jumps over it') {
    await program.type(letter);
    await page.waitForTimeout(30);
  }
  // Gives the last paints time to arrive, since jsonValue copies the array as it is at that
  // moment.
  await page.waitForTimeout(500);
  const paints = await times.jsonValue();
  console.log(
    `key press to paint in ${where}: median ${ms(median(paints))}, longest ${ms(Math.max(...paints))} of ${paints.length}`,
  );
}

/** Over the next three seconds. */
function longestPause(page: Page): Promise<number> {
  return page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        const begun = performance.now();
        let [last, longest] = [begun, 0];
        const tick = () => {
          const now = performance.now();
          // A task that blocks the page for 80 ms delays the next tick by at least as much. The
          // gap is recorded before the time is checked, so a pause that runs past the three
          // seconds still counts in full.
          longest = Math.max(longest, now - last);
          last = now;
          if (now - begun < 3000) setTimeout(tick);
          else resolve(longest);
        };
        tick();
      }),
  );
}
