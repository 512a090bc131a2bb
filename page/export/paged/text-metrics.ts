/** Estimates how an office program will wrap text, in a font that this machine may not have. It errs on the wide side. */

export interface Font {
  readonly family: string;
  /** Points. */
  readonly size: number;
  readonly isBold?: boolean;
}

/** The distance between lines, in font sizes. */
export const LINE_HEIGHT = 1.2;

const FULL_WIDTH = /[\u1100-\u11ff\u2e80-\ud7ff\uf900-\uffef\u{10000}-\u{10ffff}]/u;
/** In font sizes; the first match counts. */
const CHARACTER_WIDTHS: readonly (readonly [RegExp, number])[] = [
  [/[ ijlft.,:;'!|I]/, 0.3],
  [/[mwMW@%]/, 0.9],
  [/\p{Lu}/u, 0.73],
  [/\p{ASCII}/u, 0.56],
];
const OTHER_WIDTH = 0.63;
const MONOSPACE_WIDTH = 0.61;
const BOLD_FACTOR = 1.08;
const WIDE_FONT_FACTOR = 1.15;

/** @param width in points */
export function estimateLines(text: string, width: number, font: Font): number {
  return text.split('\n').reduce((sum, line) => sum + wrappedLines(line, width, font), 0);
}

function wrappedLines(paragraph: string, width: number, font: Font): number {
  let lines = 1;
  let used = 0;
  for (const word of paragraph.split(/(?<= )/)) {
    const wordWidth = textWidth(word, font);
    if (used > 0 && used + wordWidth > width) {
      lines++;
      used = 0;
    }
    used += wordWidth;
    // A word that is longer than a line is broken anywhere.
    for (; used > width; used -= width) lines++;
  }
  return lines;
}

/** In points. */
export function textWidth(text: string, { family, size, isBold }: Font): number {
  const isMonospace = /courier|mono|consol/i.test(family);
  const isWide = /verdana|black|lucida|montserrat/i.test(family);
  let width = 0;
  for (const character of text) width += characterWidth(character, isMonospace);
  return width * size * (isBold ? BOLD_FACTOR : 1) * (isWide ? WIDE_FONT_FACTOR : 1);
}

function characterWidth(character: string, isMonospace: boolean): number {
  if (FULL_WIDTH.test(character)) return 1;
  if (isMonospace) return MONOSPACE_WIDTH;
  return CHARACTER_WIDTHS.find(([pattern]) => pattern.test(character))?.[1] ?? OTHER_WIDTH;
}
