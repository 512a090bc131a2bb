import { systemPreferences } from 'electron';
import type { Point } from '#model/capture/geometry';
import { log, messageOf } from '../shell/log';

/** What the hook tells of the whole system's mouse and keyboard. */
export interface InputListener {
  readonly press: (at: Point) => void;
  readonly shift: (held: boolean) => void;
  readonly enter: () => void;
}

const leftShift = 42;
const enter = 28;

/** Starts the hook and answers how to stop it. Where it cannot start, a recording goes on without clicks. */
export async function startHook(listener: InputListener): Promise<() => void> {
  // Without an X11 display the hook would take the whole program down.
  if (hookObstacle()) return () => {};
  try {
    const { uIOhook } = await import('uiohook-napi');
    const listeners = {
      mousedown: ({ x, y }: Point) => listener.press({ x, y }),
      keydown({ keycode }: { keycode: number }) {
        if (keycode === leftShift) listener.shift(true);
        if (keycode === enter) listener.enter();
      },
      keyup({ keycode }: { keycode: number }) {
        if (keycode === leftShift) listener.shift(false);
      },
    };
    uIOhook.on('mousedown', listeners.mousedown);
    uIOhook.on('keydown', listeners.keydown);
    uIOhook.on('keyup', listeners.keyup);
    uIOhook.start();
    log('Input hook started.');
    return () => {
      for (const [event, listen] of Object.entries(listeners)) uIOhook.off(event, listen);
      uIOhook.stop();
      log('Input hook stopped.');
    };
  } catch (error) {
    log(`The input hook could not start: ${messageOf(error)}`);
    return () => {};
  }
}

/** Why clicks cannot be seen on this system; undefined when they can. */
export type HookObstacle = 'wayland' | 'accessibility';

export function hookObstacle(
  platform: string = process.platform,
  environment: Readonly<Record<string, string | undefined>> = process.env,
  trusted = () => systemPreferences.isTrustedAccessibilityClient(false),
): HookObstacle | undefined {
  // Programs under Wayland see only what happens in their own windows, even through its X11 server.
  if (platform === 'linux' && (environment.XDG_SESSION_TYPE === 'wayland' || !environment.DISPLAY))
    return 'wayland';
  if (platform === 'darwin' && !trusted()) return 'accessibility';
  return undefined;
}
