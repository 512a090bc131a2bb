import { systemPreferences } from 'electron';
import type { UiohookKeyboardEvent, UiohookMouseEvent } from 'uiohook-napi';
import { messageOf } from '#model/errors';
import type { Point } from '#model/geometry';
import { log } from '../shell/log';
import { EventClock } from './event-clock';

/** Callbacks for system-wide mouse and keyboard events. Times are those of `performance.now()`. */
export interface InputListener {
  readonly move: (to: Point, movedAt: number) => void;
  readonly press: (at: Point, pressedAt: number, isRightClick: boolean) => void;
  readonly shift: (held: boolean) => void;
  readonly enter: (pressedAt: number) => void;
}

const leftShiftKey = 42;
const enterKey = 28;
const rightButton = 2;

/** Starts the hook and returns the function that stops it. If it cannot start, the recording has no clicks. */
export async function startHook(listener: InputListener): Promise<() => void> {
  // Without an X11 display the hook would crash the app.
  if (hookObstacle()) return () => {};
  try {
    const { uIOhook } = await import('uiohook-napi');
    const clock = new EventClock();
    const listeners = {
      // Pointer moves calibrate the clock before the first press.
      mousemove: guarded(({ x, y, time }: UiohookMouseEvent) =>
        listener.move({ x, y }, clock.timeOf(time)),
      ),
      mousedown: guarded(({ x, y, time, button }: UiohookMouseEvent) =>
        listener.press({ x, y }, clock.timeOf(time), button === rightButton),
      ),
      keydown: guarded(({ keycode, time }: UiohookKeyboardEvent) => {
        const pressedAt = clock.timeOf(time);
        if (keycode === leftShiftKey) listener.shift(true);
        if (keycode === enterKey) listener.enter(pressedAt);
      }),
      keyup: guarded(({ keycode }: UiohookKeyboardEvent) => {
        if (keycode === leftShiftKey) listener.shift(false);
      }),
    };
    uIOhook.start();
    uIOhook.on('mousemove', listeners.mousemove);
    uIOhook.on('mousedown', listeners.mousedown);
    uIOhook.on('keydown', listeners.keydown);
    uIOhook.on('keyup', listeners.keyup);
    log('Input hook started.');
    return () => {
      for (const [event, listen] of Object.entries(listeners)) uIOhook.off(event, listen);
      try {
        uIOhook.stop();
        log('Input hook stopped.');
      } catch (error) {
        log(`The input hook could not stop: ${messageOf(error)}`);
      }
    };
  } catch (error) {
    log(`The input hook could not start: ${messageOf(error)}`);
    return () => {};
  }
}

/** An exception in a hook listener would crash the app. */
function guarded<Input>(listen: (event: Input) => void): (event: Input) => void {
  return (event) => {
    try {
      listen(event);
    } catch (error) {
      log(`A press was ignored: ${messageOf(error)}`);
    }
  };
}

/** Why global clicks cannot be captured on this system. */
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
