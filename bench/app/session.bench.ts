import type { Page } from 'playwright-core';
import { startProgram } from '../../e2e/support/driver';
import { createPerson } from '../../e2e/support/person';
import { median, report } from '../support/report';

/** From the page's first byte to the first screen, and how soon a second window follows a change of settings. */
export default async function measure(): Promise<void> {
  const program = await startProgram();
  const measureStart = async (name: string, selector: string) => {
    const times: number[] = [];
    const loads: number[] = [];
    for (let run = 0; run < 5; run++) {
      await program.killAndRestart();
      const page = await program.page();
      times.push(await timeUntilRendered(page, selector));
      loads.push(await page.evaluate(timeUntilParsed));
    }
    report(`${name}, median`, median(times), {
      yardstick: { name: 'its HTML alone', value: median(loads) },
    });
  };
  try {
    await measureStart('start to the sign-in screen', 'input[type=password]');
    const person = await createPerson(program);
    await person.signIn();
    await person.close();
    await measureStart('start to the list of guides', '[data-view=library]');
    const page = await program.page();
    report('change to second window, median', median(await themeDelays(page)), {
      yardstick: {
        name: 'a bare storage event',
        value: median(await page.evaluate(storageDelays)),
      },
    });
  } finally {
    await program.stop();
  }
}

/** Milliseconds from the page's start until an element exists, by the page's own clock. */
function timeUntilRendered(page: Page, selector: string): Promise<number> {
  return page.evaluate(
    (wanted) =>
      new Promise<number>((resolve) => {
        const check = () => {
          if (!document.querySelector(wanted)) return requestAnimationFrame(check);
          return resolve(performance.now());
        };
        check();
      }),
    selector,
  );
}

/** Runs in the page. Module scripts run only after this moment. */
function timeUntilParsed(): number {
  const [navigation] = performance.getEntriesByType('navigation');
  return navigation instanceof PerformanceNavigationTiming ? navigation.domInteractive : NaN;
}

/** Runs in the page, once it has the iframe. */
async function storageDelays(): Promise<number[]> {
  const second = document.querySelector('iframe')?.contentWindow;
  if (!second) throw new Error('There is no second window.');
  const times: number[] = [];
  for (let change = 0; change < 30; change++) {
    const start = performance.now();
    localStorage.setItem('bench', String(change));
    await new Promise((resolve) => second.addEventListener('storage', resolve, { once: true }));
    times.push(performance.now() - start);
  }
  return times;
}

/** An iframe stands in for the second window: it shares the cloud and page storage in the same way. */
function themeDelays(page: Page): Promise<number[]> {
  return page.evaluate(async () => {
    const sleep = (time: number) => new Promise((resolve) => setTimeout(resolve, time));
    const frame = document.createElement('iframe');
    frame.src = location.href;
    document.body.append(frame);
    await sleep(3000);
    document.getElementById('account-menu-button')?.click();
    await sleep(200);
    const root = frame.contentDocument?.documentElement;
    const times: number[] = [];
    for (let change = 0; change < 30; change++) {
      const isDark = change % 2 === 0;
      const label = isDark ? 'Dark' : 'Light';
      document.querySelector<HTMLElement>(`header [aria-label="${label}"]`)?.click();
      const start = performance.now();
      while (root?.classList.contains('dark') !== isDark) await sleep(1);
      times.push(performance.now() - start);
      await sleep(200);
    }
    return times;
  });
}
