/*
 * Answers a request for a web page's content: the hidden window yields the text and the picture
 * addresses, then the pictures are fetched relative to the page's final URL, not the one asked
 * for.
 */
import type { WebPageContent } from '#bridge/relays';
import { messageOf } from '#model/errors';
import { handle } from '../../shell/bridge';
import { log } from '../../shell/log';
import { readInHiddenWindow } from './hidden-window';
import { fetchPictures } from './pictures';

export function registerWebPageHandler(): void {
  handle('processUrl', processUrl);
}

async function processUrl(address: string, signal: AbortSignal): Promise<WebPageContent> {
  const logged = withoutCredentials(address);
  log(`Processing URL for scraping: ${logged}`);
  try {
    const { url, title, textContent, imageUrls } = await readInHiddenWindow(address, signal);
    return { title, textContent, images: await fetchPictures(imageUrls, url, signal) };
  } catch (error) {
    // A cancelled request is rethrown but not logged as an error.
    if (!signal.aborted)
      log(`Error scraping URL ${logged}: ${withoutCredentials(messageOf(error))}`);
    throw error;
  }
}

function withoutCredentials(text: string): string {
  return text.replace(/\/\/[^/\s]*@/g, '//');
}
