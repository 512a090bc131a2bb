import type { Rectangle } from 'electron';
import { layOut, messagePath } from './loopback';
import { runtime } from './runtime';
import type { WebContents } from './web-contents';

/**
 * Chromium paints windows that should be transparent white. So the screen under such a window is photographed
 * just before it is shown, and laid behind its page.
 */
export async function layBackdrop(contents: WebContents, bounds: Rectangle) {
  const { x11 } = runtime();
  const picture = layOut([bitmap(await x11.pixels(x11.root, bounds), bounds)]);
  await contents.target?.send('Emulation.setDefaultBackgroundColorOverride', {
    color: { r: 0, g: 0, b: 0, a: 0 },
  });
  await contents.executeJavaScript(`(async () => {
    const origin = location.protocol === 'http:' ? location.origin : 'http://message.localhost';
    const answer = await fetch(origin + '${messagePath}?fetch=${picture}');
    const url = URL.createObjectURL(await answer.blob());
    const style = new CSSStyleSheet();
    style.replaceSync(
      'html { background: url(' + url + ') 0 0 / 100vw 100vh no-repeat fixed !important }',
    );
    document.adoptedStyleSheets = [...document.adoptedStyleSheets, style];
    await Object.assign(new Image(), { src: url }).decode();
  })()`);
}

/** A BMP file: the pixels as the X server gives them, behind a head. */
function bitmap(pixels: Buffer, { width, height }: Rectangle): Buffer {
  const head = Buffer.alloc(54);
  head.write('BM');
  head.writeUInt32LE(head.length + pixels.length, 2);
  head.writeUInt32LE(head.length, 10);
  head.writeUInt32LE(40, 14);
  head.writeInt32LE(width, 18);
  head.writeInt32LE(-height, 22); // from top to bottom
  head.writeUInt16LE(1, 26);
  head.writeUInt16LE(32, 28);
  return Buffer.concat([head, pixels]);
}
