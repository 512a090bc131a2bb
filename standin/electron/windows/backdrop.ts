/*
 * Photographs the part of the X root window that lies under a window's bounds and installs it as
 * the page's background. The pixels are wrapped as a BMP, staged with the loopback module, and
 * fetched again by a script that runs inside the page. Nothing is kept here between calls: the
 * page's own style sheets remember which backdrop is current.
 */
import type { Rectangle } from 'electron';
import { intersection } from '#model/geometry';
import { stagePayload, messagePath } from '../network/loopback';
import { runtime } from '../runtime';
import type { WebContents } from './web-contents';

/**
 * Chromium paints transparent windows white. As a workaround, the screen under the window is captured just
 * before it is shown and used as the page's background.
 */
export async function applyBackdrop(contents: WebContents, bounds: Rectangle) {
  const { x11 } = runtime();
  const part = intersection(bounds, await x11.bounds(x11.root));
  if (!part) return;
  const picture = stagePayload([bitmap(await x11.pixels(x11.root, part), part)]);
  await contents.target?.send('Emulation.setDefaultBackgroundColorOverride', {
    color: { r: 0, g: 0, b: 0, a: 0 },
  });
  // Positions are relative to the window, not the screen. A window 400 wide at x = -100 has its
  // captured part at 0 with width 300, which gives a left of 25vw and a width of 75vw.
  const percent = (pixels: number, all: number) => (100 * pixels) / all;
  const left = `${percent(part.x - bounds.x, bounds.width)}vw`;
  const top = `${percent(part.y - bounds.y, bounds.height)}vh`;
  const width = `${percent(part.width, bounds.width)}vw`;
  const height = `${percent(part.height, bounds.height)}vh`;
  // The new sheet is added and its image decoded before the old ones go, so a repeated call leaves
  // no gap without a background. The extra backdrop property marks the sheets to replace.
  await contents.executeJavaScript(`(async () => {
    const origin = location.protocol === 'http:' ? location.origin : 'http://message.localhost';
    const answer = await fetch(origin + '${messagePath}?fetch=${picture}');
    const url = URL.createObjectURL(await answer.blob());
    const style = Object.assign(new CSSStyleSheet(), { backdrop: url });
    style.replaceSync(
      'html { background: url(' + url + ') ${left} ${top} / ${width} ${height} no-repeat fixed !important }',
    );
    const old = document.adoptedStyleSheets.filter((sheet) => 'backdrop' in sheet);
    document.adoptedStyleSheets = [...document.adoptedStyleSheets, style];
    await Object.assign(new Image(), { src: url }).decode();
    document.adoptedStyleSheets = document.adoptedStyleSheets.filter((sheet) => !old.includes(sheet));
    for (const { backdrop } of old) URL.revokeObjectURL(backdrop);
  })()`);
}

/** Encodes pixels from the X server as a BMP file. */
function bitmap(pixels: Buffer, { width, height }: Rectangle): Buffer {
  const header = Buffer.alloc(54);
  header.write('BM');
  header.writeUInt32LE(header.length + pixels.length, 2);
  header.writeUInt32LE(header.length, 10);
  header.writeUInt32LE(40, 14);
  header.writeInt32LE(width, 18);
  header.writeInt32LE(-height, 22); // from top to bottom
  header.writeUInt16LE(1, 26);
  // At 32 bits per pixel, rows need no padding, so the buffer can follow the header unchanged.
  header.writeUInt16LE(32, 28);
  return Buffer.concat([header, pixels]);
}
