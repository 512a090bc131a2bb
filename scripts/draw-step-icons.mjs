// Draws the icons that exported documents show beside the title of a special step, from the editor's icon font.
import { readFileSync } from 'node:fs';
import { chromium } from 'playwright-core';
import { findChromium } from './find-program.mjs';

/**
 * Serves as both viewport side and font size; with a line height of 1, one glyph fills the 128 by
 * 128 picture.
 */
const SIZE = 128;
/**
 * Each key becomes the PNG's name in assets. The glyph is a ligature name that the font turns into
 * a picture.
 */
const icons = {
  warning: { glyph: 'warning', color: '#D97706' },
  info: { glyph: 'info', color: '#2563EB' },
  success: { glyph: 'check_circle', color: '#16A34A' },
  danger: { glyph: 'error', color: '#DC2626' },
  question: { glyph: 'help_outline', color: '#9333EA' },
};
/**
 * Inlined in the page as a data URL. The relative path needs the repository root as the working
 * directory.
 */
const font = readFileSync(
  'node_modules/@fontsource/material-icons-outlined/files/material-icons-outlined-latin-400-normal.woff2',
  'base64',
);

const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage({ viewport: { width: SIZE, height: SIZE } });
for (const [type, { glyph, color }] of Object.entries(icons)) {
  await page.setContent(`<style>@font-face { font-family: icons; src: url(data:font/woff2;base64,${font}) }</style>
    <body style="margin: 0; font: ${SIZE}px/1 icons; color: ${color}">${glyph}</body>`);
  // Waits for the font to load; an earlier screenshot could show the ligature's name as plain
  // text.
  await page.evaluate('document.fonts.ready');
  // Without omitBackground the icon would sit on a white square.
  await page.screenshot({ path: `assets/${type}.png`, omitBackground: true });
}
await browser.close();
