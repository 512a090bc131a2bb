/*
 * Tests the search for untranslated keys on small pages of its own, and compares the shipped
 * locale files with their sources. The browser is started directly, without the program.
 */
import { readFileSync } from 'node:fs';
import { chromium } from 'playwright-core';
import { expect, test } from 'vitest';
import { languages } from '#locales/languages';
import { findChromium } from '../../scripts/find-program.mjs';
import { expectTranslated } from '../support/untranslated';

test('untranslated keys are found in visible text, tooltips and placeholders', async () => {
  const browser = await chromium.launch({
    executablePath: findChromium(),
    chromiumSandbox: process.getuid?.() !== 0,
  });
  try {
    const page = await browser.newPage();
    // None of these may be reported: dotted words inside a sentence, hidden text and style rules.
    await page.setContent(`
      <p>Ask common.sense, or app. Version 1.2</p>
      <p hidden>common.hidden</p>
      <style>common.css {}</style>`);
    await expectTranslated(page);
    // One key in each place that a user can see. All three must be named in one message, not only
    // the first.
    await page.setContent(`
      <p><b>Guide</b> library.missing</p>
      <button title="common.savee">Save</button>
      <input placeholder="auth.nobody">`);
    await expect(expectTranslated(page)).rejects.toThrow(
      'Untranslated keys: library.missing, common.savee, auth.nobody',
    );
  } finally {
    await browser.close();
  }
});

test('every locale also ships as a file', () => {
  // The files are compared as text, so a difference in formatting fails too. The output folder
  // must have been built before.
  for (const language of languages)
    expect(readFileSync(`out/app/locales/${language}.json`, 'utf8')).toBe(
      readFileSync(`locales/${language}.json`, 'utf8'),
    );
});
