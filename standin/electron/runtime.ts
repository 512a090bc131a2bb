import { type Chromium, launchChromium } from './chromium';
import { startLoopback } from './loopback';
import { X11 } from './x11';

/** What every part of the stand-in works with once the program is ready. */
export interface Runtime extends Chromium {
  readonly x11: X11;
}

let started: Runtime | undefined;

export const isStarted = () => started !== undefined;

export function runtime(): Runtime {
  if (!started) throw new Error('This cannot be used before the app is ready');
  return started;
}

export async function startRuntime(userData: string, debuggable: boolean): Promise<Runtime> {
  const port = await startLoopback();
  const [x11, chromium] = await Promise.all([
    X11.open(),
    launchChromium({ userData, port, debuggable }),
  ]);
  started = { ...chromium, x11 };
  return started;
}
