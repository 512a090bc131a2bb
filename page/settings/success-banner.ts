import { setTopNotification } from '#page/hub/messages';
import type { TopMessage } from '#page/hub/state';
import { currentHub } from '#page/hub/store';

const BANNER_MS = 3000;

let banner: TopMessage | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;

/** Confirms an action of a settings tab, above the screen. */
export function showSuccess(message: string): void {
  setTopNotification({ type: 'success', message });
  banner = currentHub().topNotification;
  clearTimeout(timer);
  timer = setTimeout(clearSuccess, BANNER_MS);
}

/** Leaves a message from elsewhere alone. */
export function clearSuccess(): void {
  if (banner && currentHub().topNotification === banner) setTopNotification(undefined);
}
