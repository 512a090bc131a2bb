import type { Page } from 'playwright-core';
import en from '#locales/en.json';

const key = `^(${Object.keys(en).join('|')})\\.\\w`;

/**
 * Fails when the page shows a translation key instead of its text: "common.save" where "Save" belongs.
 * Tooltips, placeholders and accessible names count too.
 */
export async function expectTranslated(page: Page): Promise<void> {
  const found = await page.evaluate((pattern) => {
    const shown: string[] = [];
    for (const element of document.querySelectorAll('body, body *')) {
      if (!element.checkVisibility({ visibilityProperty: true })) continue;
      for (const node of element.childNodes)
        if (node.nodeType === Node.TEXT_NODE) shown.push(node.nodeValue ?? '');
      for (const name of ['title', 'placeholder', 'aria-label', 'alt'])
        shown.push(element.getAttribute(name) ?? '');
    }
    return shown.map((text) => text.trim()).filter((text) => new RegExp(pattern).test(text));
  }, key);
  if (found.length) throw new Error(`Untranslated keys: ${found.join(', ')}`);
}
