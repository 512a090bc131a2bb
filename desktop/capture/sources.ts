import { type Display, desktopCapturer, session } from 'electron';
import { kindOf, windowIdOf, type ScreenSource } from '#model/capture/records';
import { handle } from '../shell/bridge';
import { displayOf } from './displays';
import { isOwnWindow } from './own-windows';

/** Every screen and window that can be recorded, screens first: none of the program's own, which make way for that. */
export async function screenSources(): Promise<ScreenSource[]> {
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

/** The display that a source shows now: the system may have numbered them anew since the source was listed. */
export async function displayOfSource({ id, display_id }: ScreenSource): Promise<Display> {
  if (kindOf({ id }) === 'window') return displayOf('');
  const thumbnailSize = { width: 0, height: 0 };
  const sources = await desktopCapturer
    .getSources({ types: ['screen'], thumbnailSize })
    .catch(() => []);
  return displayOf(sources.find((source) => source.id === id)?.display_id ?? display_id);
}

const rank = ({ id }: ScreenSource) => (id.startsWith('screen:') ? 0 : 1);

/** Answers the pages' questions for sources, and gives a desktop stream the source that its page named. */
export function answerSources(): void {
  let chosen: string | undefined;
  handle('getScreenSources', screenSources);
  handle('getSourceById', async (id) => {
    const sources = await screenSources();
    return sources.find((source) => source.id === id) ?? null;
  });
  handle('chooseCaptureSource', (id) => {
    chosen = id;
  });
  session.defaultSession.setDisplayMediaRequestHandler((_request, callback) => {
    callback(chosen === undefined ? null : { video: { id: chosen, name: '' } });
    chosen = undefined;
  });
}
