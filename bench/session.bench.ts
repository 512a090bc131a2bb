import type { Page } from 'playwright-core';
import { startProgram } from '../e2e/driver';
import { createPerson } from '../e2e/person';
import { median } from './median';

const show = (what: string, times: readonly number[]) =>
  console.log(`${what}: median ${Math.round(median(times))} ms of ${times.length}`);

/** From the page's first byte to the first screen, and how soon a second window follows a change of settings. */
export default async function measure(): Promise<void> {
  const program = await startProgram();
  const starts = async (what: string, sign: string) => {
    const times: number[] = [];
    for (let run = 0; run < 5; run++) {
      await program.killAndRestart();
      times.push(await shownAfter(await program.page(), sign));
    }
    show(what, times);
  };
  try {
    await starts('start to the sign-in screen', 'input[type=password]');
    const person = await createPerson(program);
    await person.signIn();
    await person.close();
    await starts('start to the list of guides', '[data-view=library]');
    show('change to second window', await changes(await program.page()));
  } finally {
    await program.stop();
  }
}

/** By the page's own clock, which a late look does not change. */
function shownAfter(page: Page, selector: string): Promise<number> {
  return page.evaluate(
    (wanted) =>
      new Promise<number>((resolve) => {
        const look = () => {
          if (!document.querySelector(wanted)) return requestAnimationFrame(look);
          return resolve(performance.now());
        };
        look();
      }),
    selector,
  );
}

/** A frame shares cloud and page storage with the window as another window does. */
function changes(page: Page): Promise<number[]> {
  return page.evaluate(async () => {
    const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time));
    const frame = document.createElement('iframe');
    frame.src = location.href;
    document.body.append(frame);
    await pause(3000);
    const root = frame.contentDocument?.documentElement;
    const times: number[] = [];
    for (let change = 0; change < 30; change++) {
      const isDark = change % 2 === 0;
      const label = isDark ? 'Dark' : 'Light';
      document.querySelector<HTMLElement>(`header [aria-label="${label}"]`)?.click();
      const begun = performance.now();
      while (root?.classList.contains('dark') !== isDark) await pause(1);
      times.push(performance.now() - begun);
      await pause(200);
    }
    return times;
  });
}
