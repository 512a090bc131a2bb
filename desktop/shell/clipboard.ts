/*
 * Lets pages read and write pictures on the system clipboard. They cross the bridge as data URLs,
 * and PNG is the only type used on the clipboard itself.
 */
import { ClipboardItem, clipboard, nativeImage } from 'electron';
import { handle } from './bridge';

const png = 'image/png';

export function registerClipboardHandlers(): void {
  handle('readImageFromClipboard', async () => {
    const item = (await clipboard.read()).find(({ types }) => types.includes(png));
    if (!item) return null;
    const picture = Buffer.from(await (await item.getType(png)).arrayBuffer());
    return `data:${png};base64,${picture.toString('base64')}`;
  });
  handle('writeImageToClipboard', async (dataURL) => {
    if (typeof dataURL !== 'string' || !dataURL) return;
    const picture = nativeImage.createFromDataURL(dataURL);
    // Electron gives an empty image, not an error, for data that it cannot decode. Without this
    // check that would replace what the clipboard held.
    if (picture.isEmpty()) throw new Error('The picture cannot be copied: it cannot be read.');
    const blob = new Blob([new Uint8Array(picture.toPNG())], { type: png });
    await clipboard.write([new ClipboardItem({ [png]: blob })]);
  });
}
