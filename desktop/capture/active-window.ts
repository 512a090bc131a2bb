import type { ActiveWindow } from '#model/capture/message';
import type { SourceKind } from '#model/capture/records';
import { messageOf } from '#model/errors';
import { log } from '../shell/log';
import { isOwnWindow } from './own-windows';
import { activeX11Window } from './x11-window';

/** A slower result would come too late for the picture. */
const queryTimeoutMs = 500;

/**
 * Returns the focused window, or undefined if there is none or the query fails.
 * @param kind what is recorded: a window's own stream lacks the frame that the system draws around it
 * @param pressedAt on X11, windows that have opened since this time don't count
 */
export async function activeWindow(
  kind: SourceKind,
  pressedAt?: number,
): Promise<ActiveWindow | undefined> {
  let timer: NodeJS.Timeout | undefined;
  const timeout = new Promise<undefined>((resolve) => {
    timer = setTimeout(resolve, queryTimeoutMs, undefined);
  });
  try {
    const found = await Promise.race([queryActiveWindow(kind, pressedAt), timeout]);
    return found && { ...found, own: isOwnWindow(found.id) };
  } catch (error) {
    log(`The active window could not be queried: ${messageOf(error)}`);
    return undefined;
  } finally {
    clearTimeout(timer);
  }
}

/**
 * Whether the focused window can be found while one of ours has the focus. On Windows, `get-windows` finds none and
 * gives no error when its binary is missing.
 */
export async function canFindActiveWindow(): Promise<boolean> {
  // On macOS, the first query starts a program and can take too long.
  return Boolean((await activeWindow('window')) ?? (await activeWindow('window')));
}

async function queryActiveWindow(
  kind: SourceKind,
  pressedAt?: number,
): Promise<Omit<ActiveWindow, 'own'> | undefined> {
  if (process.platform === 'linux') return activeX11Window(kind, pressedAt);
  const { activeWindow: query } = await import('get-windows');
  return query({ accessibilityPermission: false, screenRecordingPermission: false });
}
