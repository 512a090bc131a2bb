import type { Streams } from 'electron';
import type { CaptureError } from '../page/protocol';
import { poll } from '../poll';
import { runtime } from '../runtime';
import { readDisplays } from '../windows/screen';
import { chosenForCapture } from './chromium';

/** Makes Chromium auto-select the capture source that the app chose. */
export async function selectCaptureSource(
  streams: Streams | undefined,
): Promise<'screen' | 'window' | CaptureError> {
  const source = streams?.video;
  if (!source || !('id' in source))
    return { name: 'NotAllowedError', message: 'Permission denied' };
  const [kind, number] = source.id.split(':');
  void hideSharingNotice();
  if (kind === 'window') {
    // Chromium would prompt the user instead.
    if (!(await runtime().x11.windows()).includes(Number(number)))
      return { name: 'NotReadableError', message: 'Could not start video source' };
    await nameForCapture(Number(number));
    return 'window';
  }
  const [first] = await readDisplays();
  if (first?.id === Number(number)) return 'screen';
  const message = 'Only the first display can be recorded without the real Electron';
  return { name: 'NotSupportedError', message };
}

/** Chromium selects by the legacy WM_NAME, which the title bar does not show. */
async function nameForCapture(window: number) {
  const { x11 } = runtime();
  const name = await x11.text(window, 'WM_NAME');
  await x11.setText(window, 'WM_NAME', 'STRING', chosenForCapture);
  setTimeout(() => void x11.setText(window, 'WM_NAME', 'STRING', name), 1500);
}

/** Hides Chromium's sharing notice, which would appear in the capture. */
async function hideSharingNotice() {
  const { x11 } = runtime();
  const findNotice = async () => {
    for (const window of await x11.windowsAndConcealed())
      if (/ is sharing (your screen|a window)\.$/.test(await x11.title(window))) return window;
    return undefined;
  };
  const notice = await poll('the notice', findNotice, { limit: 10_000 }).catch(() => undefined);
  if (notice) x11.withdraw(notice);
}
