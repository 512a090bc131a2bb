import { build } from 'esbuild';
import { chromium } from 'playwright-core';
import { findChromium } from '../scripts/find-program.mjs';

/**
 * Runs a script of `page/` alone in a Chromium of its own. Its exports are functions of the page's global
 * `script`. The same profile folder can be opened again later, also after a kill.
 */
export async function openScript(entry: string, profile: string) {
  const script = await build({
    entryPoints: [entry],
    bundle: true,
    write: false,
    format: 'iife',
    globalName: 'script',
  });
  const context = await chromium.launchPersistentContext(profile, {
    executablePath: findChromium(),
    args: ['--unlimited-storage'],
  });
  const page = await context.newPage();
  // A secure origin that stays the same, and that no server needs to answer.
  await page.route('http://script.localhost/**', (route) =>
    route.fulfill({
      contentType: 'text/html',
      body: '<!doctype html><title>Script</title><input type=file multiple>',
    }),
  );
  await page.goto('http://script.localhost/');
  await page.addScriptTag({ content: script.outputFiles[0]?.text ?? '' });
  /** The browser's processes by kind. */
  const processes = async () => {
    const session = await context.browser()?.newBrowserCDPSession();
    return (await session?.send('SystemInfo.getProcessInfo'))?.processInfo ?? [];
  };
  return {
    page,
    processes,
    /** Chooses files in the page's only field. */
    choose: (files: string[]) => page.locator('input').setInputFiles(files),
    /** Ends the browser with all its processes at once, as a crash does. */
    kill: async () => {
      const closed = context.waitForEvent('close');
      for (const { type, id } of await processes())
        if (type === 'browser') process.kill(-id, 'SIGKILL');
      await closed;
    },
    close: () => context.close(),
  };
}
