import type { ActiveWindow } from '#model/capture/message';
import type { SourceKind } from '#model/capture/records';
import { messageOf } from '#model/errors';
import { log } from '../shell/log';
import { isOwnWindow } from './own-windows';
import { activeX11Window } from './x11-window';

/** Answers slower than this come too late for the picture. Milliseconds. */
const limit = 500;

/**
 * The window that has the keyboard, or undefined: none, or the system does not say.
 * @param kind what is recorded: a window's own stream lacks the frame that the system draws around it
 */
export async function activeWindow(kind: SourceKind): Promise<ActiveWindow | undefined> {
  let timer: NodeJS.Timeout | undefined;
  const tooLate = new Promise<undefined>((resolve) => {
    timer = setTimeout(resolve, limit, undefined);
  });
  try {
    const found = await Promise.race([ask(kind), tooLate]);
    return found && { ...found, own: isOwnWindow(found.id) };
  } catch (error) {
    log(`The active window is not known: ${messageOf(error)}`);
    return undefined;
  } finally {
    clearTimeout(timer);
  }
}

async function ask(kind: SourceKind): Promise<Omit<ActiveWindow, 'own'> | undefined> {
  if (process.platform === 'linux') return activeX11Window(kind);
  const { activeWindow: query } = await import('get-windows');
  return query({ accessibilityPermission: false, screenRecordingPermission: false });
}
