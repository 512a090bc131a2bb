import { type Display, app, desktopCapturer, session, systemPreferences } from 'electron';
import { kindOf, windowIdOf, type ScreenSource } from '#model/capture/records';
import { handle } from '../shell/bridge';
import { displayOf } from './displays';
import { isOwnWindow } from './own-windows';
import { listingOpensDialog, terminalHoldsRights } from './platform-rules';

const opensDialog = () => listingOpensDialog(process.platform, process.env);

/** Lists the screens and windows that can be recorded, screens first. The app's own windows are left out. */
async function screenSources(): Promise<ScreenSource[]> {
  const sources = await desktopCapturer.getSources({ types: ['window', 'screen'] });
  const byName = new Intl.Collator();
  return sources
    .filter(({ id }) => !isOwnWindow(windowIdOf(id)))
    .map(({ id, name, thumbnail, display_id }) => ({
      id,
      name,
      thumbnail: thumbnail.isEmpty() ? null : thumbnail.toDataURL(),
      display_id,
      scaleFactor: displayOf(display_id).scaleFactor || 1,
    }))
    .toSorted((a, b) => rank(a) - rank(b) || byName.compare(a.name, b.name));
}

/** Looks up the display of a source again: the OS may have renumbered displays since it was listed. */
export async function displayOfSource({ id, display_id }: ScreenSource): Promise<Display> {
  if (kindOf({ id }) === 'window') return displayOf('');
  if (opensDialog()) return displayOf(display_id);
  const thumbnailSize = { width: 0, height: 0 };
  const sources = await desktopCapturer
    .getSources({ types: ['screen'], thumbnailSize })
    .catch(() => []);
  return displayOf(sources.find((source) => source.id === id)?.display_id ?? display_id);
}

const rank = ({ id }: ScreenSource) => (id.startsWith('screen:') ? 0 : 1);

/** Handles requests for sources, and gives each desktop stream the source that its page selected. */
export function registerSourceHandlers(): void {
  let chosen: string | undefined;
  let listed: readonly ScreenSource[] = [];
  handle('getCaptureRules', () => ({
    listingOpensDialog: opensDialog(),
    terminalHoldsRights: terminalHoldsRights(process.platform, app.isPackaged),
    isScreenAccessMissing:
      process.platform === 'darwin' &&
      systemPreferences.getMediaAccessStatus('screen') !== 'granted',
  }));
  handle('getScreenSources', async () => {
    listed = await screenSources();
    return listed;
  });
  handle('getSourceById', (id) => listed.find((source) => source.id === id) ?? null);
  handle('chooseCaptureSource', (id) => {
    chosen = id;
  });
  session.defaultSession.setDisplayMediaRequestHandler((_request, callback) => {
    callback(chosen === undefined ? null : { video: { id: chosen, name: '' } });
    chosen = undefined;
  });
}
