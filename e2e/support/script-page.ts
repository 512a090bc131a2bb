/** Runs one module of `page/` by itself in a headless Chromium, built as the program's pages are. */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { chromium } from 'playwright-core';
import { build } from 'vite';
import { findChromium } from '../../scripts/find-program.mjs';
import { callersOf, type Exports, type PageModule } from './inject-module';

/** A secure origin that stays the same between runs, and needs no server. */
const origin = 'http://script.localhost';
const html = '<!doctype html><title>Script</title><input type=file multiple>';

/**
 * Passes a module's exported functions to `work`, and closes the browser afterwards.
 * @param profile a folder that keeps page storage between calls; by default storage starts empty
 */
export async function withScript<Module>(
  entry: string,
  work: (script: PageModule<Module>) => Promise<void>,
  profile?: string,
): Promise<void> {
  const { script, close } = await openScript<Module>(entry, profile);
  try {
    await work(script);
  } finally {
    await close();
  }
}

/**
 * Like `withScript`, for callers that need the page or the browser. In the page, the exports are the global `script`.
 * @param entry path from the project's root
 */
export async function openScript<Module>(entry: string, profile?: string) {
  const folder = await mkdtemp(join(tmpdir(), 'veldo-script-'));
  const removeFolder = () => rm(folder, { recursive: true, force: true, maxRetries: 10 });
  const outDir = join(folder, 'out');
  await buildScript(entry, outDir);
  const context = await chromium.launchPersistentContext(profile ?? join(folder, 'profile'), {
    executablePath: findChromium(),
    args: ['--unlimited-storage'],
  });
  await context.route(`${origin}/**`, (route) => {
    const path = decodeURIComponent(new URL(route.request().url()).pathname);
    if (path === '/') return route.fulfill({ contentType: 'text/html', body: html });
    const file = join(path.startsWith('/assets/') ? '.' : outDir, path);
    return route.fulfill({ path: file }).catch(() => route.fulfill({ status: 404 }));
  });
  const page = await context.newPage();
  page.on('pageerror', (error) => console.error(`Uncaught in ${entry}:`, error));
  await page.goto(origin);
  const exports = await page.evaluateHandle<Exports>(
    "import('/script.js').then((module) => (globalThis.script = module))",
  );
  /** The browser's processes, each with its type. */
  const processes = async () => {
    const session = await context.browser()?.newBrowserCDPSession();
    return (await session?.send('SystemInfo.getProcessInfo'))?.processInfo ?? [];
  };
  return {
    script: await callersOf<Module>(exports),
    page,
    processes,
    /** Selects files in the page's file input. */
    choose: (files: string[]) => page.locator('input').setInputFiles(files),
    /** Kills the browser with all its processes, as a crash does. */
    kill: async () => {
      const closed = context.waitForEvent('close');
      for (const { type, id } of await processes())
        if (type === 'browser') process.kill(-id, 'SIGKILL');
      await closed;
      await removeFolder();
    },
    close: async () => {
      await context.close();
      await removeFolder();
    },
  };
}

/** Uses the pages' own configuration, so that workers, lazy imports and assets work as in the program. */
async function buildScript(entry: string, outDir: string): Promise<void> {
  await build({
    configFile: 'vite.config.mts',
    logLevel: 'warn',
    build: {
      outDir,
      rolldownOptions: {
        input: resolve(entry),
        preserveEntrySignatures: 'strict',
        output: { entryFileNames: 'script.js' },
      },
    },
  });
}
