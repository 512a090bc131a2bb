/*
 * Asks the desktop process for the sources that can be recorded and narrows a list of windows by a
 * search text. A failed listing comes back as a status, so a caller has to look at `status` before
 * it reads anything else.
 */
import type { ScreenSource } from '#model/capture/records';
import { messageOf } from '#model/errors';
import { desktop } from '#page/outside/desktop';
import { currentTranslation } from '#page/ui/text/translation';

export type Listing =
  | { readonly status: 'listed'; readonly sources: readonly ScreenSource[] }
  | { readonly status: 'failed'; readonly message: string }
  | { readonly status: 'denied'; readonly terminalHoldsRights: boolean };

/** Call it only when the user asks: on Wayland every listing opens a dialog of the system. */
export async function listSources(): Promise<Listing> {
  try {
    return { status: 'listed', sources: await desktop.getScreenSources() };
  } catch (error) {
    console.error('Error fetching screen sources:', error);
    // Asked only after a failure, to tell a missing right from other errors. If this call rejects
    // too, so does `listSources`.
    const { isScreenAccessMissing, terminalHoldsRights } = await desktop.getCaptureRules();
    if (isScreenAccessMissing) return { status: 'denied', terminalHoldsRights };
    const { t } = currentTranslation();
    return { status: 'failed', message: messageOf(error) || t('screenPicker.error.loadSources') };
  }
}

export function searchWindows(
  windows: readonly ScreenSource[],
  query: string,
): readonly ScreenSource[] {
  // The trim only decides whether the query is blank. The match keeps outer spaces, so "mail "
  // does not find "Mail".
  if (!query.trim()) return windows;
  return windows.filter(({ name }) => name.toLowerCase().includes(query.toLowerCase()));
}
