/*
 * Lists screens and windows as capture sources, each with a still picture that fits the requested
 * size. Screens come from a fresh `readDisplays`, windows from the X server's client list, and
 * both pass through `thumbnail`, which captures and shrinks. Screens precede windows in the
 * result, and a window that fails a check is left out without failing the call.
 */
import type { Rectangle, Size, SourcesOptions } from 'electron';
import { isOwnTab } from '../chromium/browser-tabs';
import { runtime } from '../runtime';
import { type NativeImage, nativeImage, captureWindow } from '../system/native-image';
import { readDisplays } from './screen';

interface Source {
  readonly id: string;
  readonly name: string;
  readonly display_id: string;
  readonly appIcon: NativeImage;
  readonly thumbnail: NativeImage;
}

const standardThumbnail = { width: 150, height: 150 };

export const desktopCapturer = {
  async getSources({
    types,
    thumbnailSize = standardThumbnail,
  }: SourcesOptions): Promise<Source[]> {
    return [
      ...(types.includes('screen') ? await screens(thumbnailSize) : []),
      ...(types.includes('window') ? await windows(thumbnailSize) : []),
    ];
  },
};

async function screens(size: Size): Promise<Source[]> {
  const all = await readDisplays();
  return Promise.all(
    all.map(async ({ id, bounds }, index) => ({
      id: `screen:${id}:0`,
      name: all.length > 1 ? `Screen ${index + 1}` : 'Entire screen',
      display_id: String(id),
      appIcon: nativeImage.createEmpty(),
      thumbnail: await thumbnail(runtime().x11.root, bounds, size),
    })),
  );
}

/** Without dialogs, docks and the like, which Chromium does not record. */
async function windows(size: Size): Promise<Source[]> {
  const { x11 } = runtime();
  const normal = await x11.atom('_NET_WM_WINDOW_TYPE_NORMAL');
  const found = await Promise.all(
    (await x11.windows()).map(async (window) => {
      const name = await x11.title(window);
      // A window that is still opening has no id yet by which the program could tell that it is its own.
      if (name && isOwnTab(name)) return [];
      // A window can close after it was listed, which makes this request fail. It is then skipped
      // instead of rejecting the whole list.
      const bounds = await x11.bounds(window).catch(() => undefined);
      const types = await x11.numbers(window, '_NET_WM_WINDOW_TYPE');
      // A window that states no type counts as normal; one that states types must have the normal
      // one among them.
      if (!name || !bounds || (types.length && !types.includes(normal))) return [];
      const source = {
        id: `window:${window}:0`,
        name,
        display_id: '',
        appIcon: nativeImage.createEmpty(),
        thumbnail: await thumbnail(window, { ...bounds, x: 0, y: 0 }, size),
      };
      return [source];
    }),
  );
  return found.flat();
}

async function thumbnail(window: number, area: Rectangle, size: Size): Promise<NativeImage> {
  if (!size.width || !size.height) return nativeImage.createEmpty();
  const picture = await captureWindow(window, area);
  // The smaller ratio keeps the proportions: 800x600 into 150x150 gives min(0.1875, 0.25) =
  // 0.1875, so 150x112.5. A picture that already fits is not enlarged.
  const ratio = Math.min(size.width / area.width, size.height / area.height);
  if (picture.isEmpty() || ratio >= 1) return picture;
  return picture.resize({ width: area.width * ratio, height: area.height * ratio });
}
