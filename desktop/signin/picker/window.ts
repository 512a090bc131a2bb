import type { PickerRequest } from '#bridge/connections';
import type { PickerResult } from '#model/account/google';
import { membersOf, stringOr } from '#model/json';
import { handle } from '../../shell/bridge';
import { blockingMainWindow } from '../../windows/main-window';
import { createPageWindow } from '../../windows/page-window';
import { pickerPageUrl } from './server';

/**
 * Settles the open picker. There is at most one window of the kind "picker", and the bridge accepts a
 * result from no other kind.
 */
let settle: ((result: PickerResult) => void) | undefined;

export function registerPickerHandlers(): void {
  handle('showPicker', showPicker);
  handle('sendPickerResult', (result) => settle?.(checkResult(result)));
}

async function showPicker({ accessToken, developerKey }: PickerRequest): Promise<PickerResult> {
  const pageUrl = pickerPageUrl();
  if (!pageUrl) return { error: 'Its port is in use by another program.' };
  settle?.(null);
  const window = createPageWindow('picker', pageUrl, {
    width: 1000,
    height: 650,
    ...blockingMainWindow(),
    autoHideMenuBar: true,
  });
  return new Promise((resolve) => {
    const finish = (result: PickerResult) => {
      if (settle === finish) settle = undefined;
      resolve(result);
      if (!window.isDestroyed()) window.destroy();
    };
    settle = finish;
    window.once('closed', () => finish(null));
    const query = `accessToken=${encodeURIComponent(accessToken)}&developerKey=${encodeURIComponent(developerKey)}`;
    // The error's own message holds the URL, and with it the token.
    window
      .loadURL(`${pageUrl}?${query}`)
      .catch(() => setImmediate(finish, { error: 'Its page could not be loaded.' }));
  });
}

/** The sender runs remote scripts. */
function checkResult(result: unknown): PickerResult {
  if (result === null) return null;
  const { id, name, error } = membersOf(result);
  if (typeof id === 'string' && typeof name === 'string') return { id, name };
  return { error: stringOr(error, 'It gave no folder.') };
}
