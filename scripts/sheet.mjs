// node scripts/sheet.mjs [LANGUAGE]: saves screenshots of every UI kit component to .cache/sheet, for
// comparison before and after a change.
import { fileURLToPath } from 'node:url';
import { chromium } from 'playwright-core';
import { createServer } from 'vite';
import { findChromium } from './find-program.mjs';

const lang = process.argv[2] ?? 'eu';
const root = fileURLToPath(new URL('..', import.meta.url));
process.chdir(root);
const server = await createServer({ server: { port: 0 } });
await server.listen();
const [address] = server.resolvedUrls?.local ?? [];
const browser = await chromium.launch({
  executablePath: findChromium(),
  args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
});

/**
 * Opens the sheet in a window of this size, at the app's 90% zoom.
 * @param {number} width
 * @param {number} height
 * @param {Record<string, string>} options
 */
async function open(width, height, options = {}) {
  const page = await browser.newPage({
    viewport: { width: Math.round(width / 0.9), height: Math.round(height / 0.9) },
    deviceScaleFactor: 0.9,
  });
  page.on('pageerror', (error) => console.error(error));
  await page.goto(`${address}sheet.html?${new URLSearchParams(options)}`);
  await page.evaluate('document.fonts.load("24px Material Icons Outlined", "add")');
  return page;
}

/** @type {(name: string) => string} */
const file = (name) => `${root}.cache/sheet/${name}.png`;

const colours = { blue: '#1a73e8', yellow: '#ffd54f', black: '#111827' };
for (const [name, primary] of Object.entries(colours)) {
  const page = await open(1500, 900, { primary, lang });
  await page.screenshot({ path: file(name), fullPage: true });
  await page.close();
}

// Dialogs and popups, in the smallest window and the longest language.
const openers = [
  'Lost for good',
  'Only informs',
  'Three answers',
  'Long text',
  'Long dialog',
  'CreateFolderModal',
  'CaptureCountdownOverlay',
  'Menu',
  'Popup',
];
for (const theme of ['light', 'dark']) {
  const page = await open(1000, 800, { lang });
  for (const name of openers) {
    await page.locator(`main.${theme}`).getByRole('button', { name, exact: true }).click();
    await page.waitForTimeout(300);
    await page.screenshot({ path: file(`${name.replaceAll(' ', '-')}-${theme}`) });
    await page.keyboard.press('Escape');
    const left = page.locator('[popover] button');
    if (await left.count()) await left.last().click(); // it ignores Escape
  }
  await page.close();
}

await browser.close();
await server.close();
