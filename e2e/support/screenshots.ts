/*
 * Loads the HTML once in its own browser, then scrolls and captures in turn, so the pictures come
 * in the order of `scrollTops` and each is as large as the viewport.
 */
import { chromium } from 'playwright-core';
import { samplePicture } from '#model/guide/testing/sample-guide';
import { findChromium } from '../../scripts/find-program.mjs';

/** Screenshots of a page that is scrolled to each of these heights. */
export async function screenshotsOfScrolledPage(
  html: string,
  scrollTops: readonly number[],
  viewport: { readonly width: number; readonly height: number },
): Promise<Blob[]> {
  // Chromium does not start as root with its sandbox on, so only root goes without it.
  const browser = await chromium.launch({
    executablePath: findChromium(),
    chromiumSandbox: process.getuid?.() !== 0,
  });
  try {
    const page = await browser.newPage({ viewport });
    await page.setContent(html);
    const pictures = [];
    for (const top of scrollTops) {
      await page.evaluate((y) => scrollTo(0, y), top);
      pictures.push(samplePicture(new Uint8Array(await page.screenshot())));
    }
    return pictures;
  } finally {
    await browser.close();
  }
}
