/** Loads a foreign page in a window that is never shown, and reads its main content. */
import { BrowserWindow, type WebContents } from 'electron';
import { entriesOf, membersOf, stringOr } from '#model/json';
import { withTimeout } from '#model/with-timeout';
import { ERR_ABORTED } from '../../shell/net-errors';
import { isWebAddress } from './addresses';

export interface RenderedPage {
  /** Where the page is after all redirects. */
  readonly url: string;
  readonly title: string;
  readonly textContent: string;
  readonly imageUrls: readonly string[];
}

/** For loading and reading together. */
const TIMEOUT_MS = 45_000;
const USER_AGENT =
  'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/91.0.4472.124 Safari/537.36';
const NOT_A_WEB_ADDRESS = 'Only http and https addresses can be read.';
const MIN_IMAGE_SIDE = 100;

/** How long to wait for pictures that the page loads only when they are scrolled into view. */
const LAZY_PICTURES_MS = 5000;

const EXTRACTION_SCRIPT = `(async () => {
  const clutter = 'script, style, nav, footer, header, aside, form, noscript, [aria-hidden="true"]';
  for (const element of document.querySelectorAll(clutter)) element.remove();
  const main = document.querySelector('main') ?? document.querySelector('article') ?? document.body;
  const all = [...(main?.querySelectorAll('img') ?? [])];
  // Until they are loaded, they may have no size.
  const lazy = all.filter((image) => image.loading === 'lazy' && !image.complete);
  const settled = lazy.map((image) => new Promise((resolve) => {
    image.onload = image.onerror = resolve;
    image.loading = 'eager';
  }));
  const timeout = new Promise((resolve) => setTimeout(resolve, ${LAZY_PICTURES_MS}));
  if (lazy.length) await Promise.race([Promise.all(settled), timeout]);
  const images = all.filter((image) => {
    const { width, height } = image.getBoundingClientRect();
    return width > ${MIN_IMAGE_SIDE} && height > ${MIN_IMAGE_SIDE};
  });
  return {
    status: performance.getEntriesByType('navigation')[0]?.responseStatus,
    title: document.title || main?.querySelector('h1')?.innerText,
    text: main?.innerText,
    sources: images.filter((image) => image.getAttribute('src')).map((image) => image.src),
  };
})()`;

/** The window is destroyed however the reading ends. */
export async function readInHiddenWindow(url: string, signal: AbortSignal): Promise<RenderedPage> {
  if (!isWebAddress(url)) throw new Error(NOT_A_WEB_ADDRESS);
  signal.throwIfAborted();
  const window = openHiddenWindow();
  try {
    return await withTimeout(
      Promise.race([interruption(window, signal), read(window.webContents, new URL(url).href)]),
      TIMEOUT_MS,
      `The page did not finish loading within ${TIMEOUT_MS / 1000} seconds.`,
    );
  } finally {
    if (!window.isDestroyed()) window.destroy();
  }
}

/** Without a preload script it has no bridge. The session refuses foreign pages all permissions and downloads. */
function openHiddenWindow(): BrowserWindow {
  const window = new BrowserWindow({
    show: false,
    webPreferences: {
      offscreen: true,
      contextIsolation: true,
      sandbox: true,
      disableDialogs: true,
    },
  });
  const contents = window.webContents;
  contents.setAudioMuted(true);
  contents.setWindowOpenHandler(() => ({ action: 'deny' }));
  contents.on('will-navigate', keepOnTheWeb);
  contents.on('will-frame-navigate', keepOnTheWeb);
  contents.on('will-redirect', keepOnTheWeb);
  return window;
}

function keepOnTheWeb(event: { readonly url: string; preventDefault(): void }): void {
  if (!isWebAddress(event.url)) event.preventDefault();
}

/** Rejects on the events after which neither the load nor the script would ever settle. */
function interruption(window: BrowserWindow, signal: AbortSignal): Promise<never> {
  return new Promise((_resolve, reject) => {
    signal.addEventListener('abort', () => reject(signal.reason));
    window.on('closed', () => reject(new Error('The page closed before it was read.')));
    window.webContents.on('render-process-gone', () => reject(new Error('The page crashed.')));
  });
}

async function read(contents: WebContents, address: string): Promise<RenderedPage> {
  await load(contents, address);
  // The page's own scripts can change what this one returns.
  const { status, title, text, sources } = membersOf(
    await contents.executeJavaScript(EXTRACTION_SCRIPT),
  );
  const url = contents.getURL();
  if (!isWebAddress(url)) throw new Error(NOT_A_WEB_ADDRESS);
  // What such a page holds is about the error.
  if (Number(status) >= 400) throw new Error(`The web server answered with error ${status}.`);
  return {
    url,
    title: stringOr(title, '') || 'Scraped Content',
    textContent: stringOr(text, '')
      .replace(/\s{2,}/g, ' ')
      .trim(),
    imageUrls: entriesOf(sources).flatMap((source) => URL.parse(stringOr(source, ''))?.href ?? []),
  };
}

/** A script that forwards to another page aborts the first load: the outcome is then that of the next. */
function load(contents: WebContents, address: string): Promise<void> {
  return new Promise((resolve, reject) => {
    let isForwarded = false;
    contents.on('will-navigate', ({ url }) => {
      if (isForwarded || !isWebAddress(url)) return;
      isForwarded = true;
      contents.once('did-navigate', () => contents.once('did-finish-load', () => resolve()));
      contents.on('did-fail-load', (_event, code, description, failedUrl, isMainFrame) => {
        if (isMainFrame && code !== ERR_ABORTED)
          reject(new Error(`${description} (${code}) loading '${failedUrl}'`));
      });
    });
    contents.loadURL(address, { userAgent: USER_AGENT }).then(
      () => isForwarded || resolve(),
      (error: unknown) => isForwarded || reject(error),
    );
  });
}
