/*
 * Brings up Chromium, the X11 connection and the display data side by side, then keeps the result
 * in one module variable. Until startRuntime has finished, runtime() throws and isStarted() is
 * false, so callers must await the start first.
 */
import { type Chromium, launchChromium } from './chromium/chromium';
import { preloadFetch, startLoopback } from './network/loopback';
import { readDisplays } from './windows/screen';
import { X11 } from './windows/x11';

/** Shared by all parts of the stand-in once the app is ready. */
export interface Runtime extends Chromium {
  readonly x11: X11;
  readonly userData: string;
}

let started: Runtime | undefined;

export const isStarted = () => started !== undefined;

export function runtime(): Runtime {
  if (!started) throw new Error('This cannot be used before the app is ready');
  return started;
}

export async function startRuntime(userData: string, debuggable: boolean): Promise<Runtime> {
  // Chromium is launched with this port, so the loopback server has to listen before it.
  const port = await startLoopback();
  // Start Chromium first: it takes the longest.
  const starting = Promise.all([
    launchChromium({ userData, port, debuggable }),
    X11.open(),
    readDisplays(),
  ]);
  preloadFetch();
  const [chromium, x11] = await starting;
  // The pid is undefined when the process could not be spawned.
  if (chromium.process.pid) x11.concealNewWindows(chromium.process.pid);
  started = { ...chromium, x11, userData };
  return started;
}
