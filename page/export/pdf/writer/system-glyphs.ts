/** Characters that no font of the document has, such as emoji: pictures of them, drawn with the system's fonts. */
import { createContext, encodeCanvas } from '#page/drawing/canvas';
import type { Rgb } from '../../colors';
import type { FontChoice } from './fonts';
import { ASCENT, DESCENT } from './geometry';

interface GlyphStyle extends FontChoice {
  readonly color: Rgb;
}

export interface SystemGlyph {
  /** In multiples of the font size. */
  readonly width: number;
  /** The same for all places where the character looks the same. */
  readonly alias: string;
  /** Makes a PNG that is as high as a line. */
  draw(): Promise<Uint8Array>;
}

const PIXELS_PER_EM = 96;

const ruler = createContext({ width: 1, height: 1 });

/** @param text one character, as a reader sees it */
export function systemGlyph(text: string, style: GlyphStyle): SystemGlyph {
  const { isItalic, isBold, isMonospace, color } = style;
  const family = isMonospace ? 'monospace' : 'sans-serif';
  const font = `${isItalic ? 'italic' : ''} ${isBold ? 'bold' : ''} ${PIXELS_PER_EM}px ${family}`;
  const fill = `rgb(${color.join(' ')})`;
  ruler.font = font;
  const { width } = ruler.measureText(text);
  return {
    width: width / PIXELS_PER_EM,
    alias: [text, font, fill].join(),
    async draw() {
      const context = createContext({ width, height: (ASCENT + DESCENT) * PIXELS_PER_EM });
      context.font = font;
      context.fillStyle = fill;
      context.fillText(text, 0, ASCENT * PIXELS_PER_EM);
      const { picture } = await encodeCanvas(context);
      return new Uint8Array(await picture.arrayBuffer());
    },
  };
}
