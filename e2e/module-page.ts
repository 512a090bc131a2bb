/*
 * Bundles a script into a temporary folder, and serves it to a headless browser by answering the
 * requests itself, so no server runs. The page imports the bundle and puts its exports on
 * `globalThis.script`, where the caller reaches them through `page.evaluate`. The caller must call
 * `close` to end the browser and remove the folder.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { chromium } from 'playwright-core';
import { build } from 'vite';
import { findChromium } from '../scripts/find-program.mjs';

/** Like `openScript`, for a script that starts workers: it is bundled by Vite, as the pages are. */
export async function openModule(entry: string) {
  const outDir = await mkdtemp(join(tmpdir(), 'veldo-module-'));
  // The alias turns `#model/x` into `model/x` under the working directory, so this has to run from
  // the project root. The strict signatures keep the entry's exports, which the page needs, and
  // the fixed file name is the one imported below.
  await build({
    configFile: false,
    logLevel: 'warn',
    resolve: { alias: [{ find: /^#/, replacement: `${resolve()}/` }] },
    worker: { format: 'es' },
    build: {
      outDir,
      emptyOutDir: false,
      rolldownOptions: {
        input: entry,
        preserveEntrySignatures: 'strict',
        output: { entryFileNames: 'script.js' },
      },
    },
  });
  const browser = await chromium.launch({ executablePath: findChromium() });
  const context = await browser.newContext();
  // The empty document at `/` gives the script an origin of its own; other paths are read from the
  // output folder.
  await context.route('http://script.localhost/**', (route) => {
    const { pathname } = new URL(route.request().url());
    if (pathname === '/')
      return route.fulfill({ contentType: 'text/html', body: '<!doctype html>' });
    return route.fulfill({ path: join(outDir, pathname) });
  });
  const page = await context.newPage();
  await page.goto('http://script.localhost/');
  // The promise is returned, so the module has loaded before the caller gets the page. The block
  // body returns nothing, which keeps the module itself from being sent back.
  await page.evaluate(`import('/script.js').then((module) => { globalThis.script = module; })`);
  return {
    page,
    close: async () => {
      await browser.close();
      await rm(outDir, { recursive: true, force: true });
    },
  };
}
