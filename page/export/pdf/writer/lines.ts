/** Breaks styled text into lines, and puts each line into the order in which it is printed. */
import createBidi from 'bidi-js';
import { canBreakBetween, hasRightToLeft, splitCharacters } from '#model/line-breaks';
import type { Rgb } from '../../colors';
import { joinArabicLetters } from './arabic';
import type { Face, FontChoice, FontSet } from './fonts';
import { MM_PER_POINT } from './geometry';
import { substituteFor } from './substitutes';
import { type SystemGlyph, systemGlyph } from './system-glyphs';

export interface TextStyle extends FontChoice {
  readonly size: number;
  readonly color: Rgb;
  readonly isUnderline?: boolean;
  readonly isStrike?: boolean;
  readonly background?: Rgb;
  readonly link?: string;
}

/** A line feed in it ends the line. */
export interface Span {
  readonly text: string;
  readonly style: TextStyle;
}

/** Text in one font and style. */
export interface Piece extends Span {
  readonly font: Face | SystemGlyph;
  readonly width: number;
}

export interface Line {
  /** From left to right. */
  readonly pieces: readonly Piece[];
  readonly width: number;
}

const ZERO_WIDTH_SPACE = '\u200b';
/** Joiners, variation selectors and the like, which mean nothing to the fonts of the document. */
const INVISIBLE = /(?!\u200b)\p{Default_Ignorable_Code_Point}/gu;
const CONTROL_CHARACTERS = /(?!\n)[\p{Cc}\p{Cs}]/gu;

const bidi = createBidi();

/** Lines are filled greedily, and a word wider than a line is broken. */
export function breakLines(
  fonts: FontSet,
  spans: readonly Span[],
  width: number,
  isRightToLeft: boolean,
): Line[] {
  const characters = spans.flatMap((span) => measureCharacters(fonts, span));
  const isMixed = characters.some(({ text }) => hasRightToLeft(text));
  const lines: Line[] = [];
  for (let start = 0; start < characters.length;) {
    const { end, next } = findLineEnd(characters, start, width);
    const line = characters.slice(start, end).filter(({ text }) => text !== ZERO_WIDTH_SPACE);
    while (line.at(-1)?.text === ' ') line.pop();
    lines.push(joinCharacters(isMixed ? inVisualOrder(line, isRightToLeft) : line));
    start = next;
  }
  return lines;
}

function measureCharacters(fonts: FontSet, { text, style }: Span): Piece[] {
  const faces = fonts.facesFor(style);
  const piece = (character: string, font: Piece['font'], width: number): Piece => ({
    text: character,
    style,
    font,
    width: width * style.size * MM_PER_POINT,
  });
  const measure = (character: string): Piece[] => {
    const isControl = character === '\n' || character === ZERO_WIDTH_SPACE;
    for (const face of faces) {
      const width = isControl ? 0 : face.widthOf(character);
      if (width !== undefined) return [piece(character, face, width)];
    }
    return [];
  };
  /** Undefined if the fonts lack one of the characters. */
  const print = (characters: string): Piece[] | undefined => {
    const pieces = Array.from(characters, measure);
    return pieces.every(({ length }) => length) ? pieces.flat() : undefined;
  };
  const cleaned = joinArabicLetters(text.normalize().replaceAll(CONTROL_CHARACTERS, ''));
  const clusters = splitCharacters(cleaned);
  return clusters.flatMap((cluster, index) => {
    const visible = cluster.replaceAll(INVISIBLE, '');
    const printed = print(visible) ?? print(substituteFor(visible, clusters[index + 1]));
    if (printed) return printed;
    const glyph = systemGlyph(cluster, style);
    return [piece(cluster, glyph, glyph.width)];
  });
}

/** `end` is past the line's last character; the following line begins at `next`. */
function findLineEnd(characters: readonly Piece[], start: number, maxWidth: number) {
  let width = 0;
  let lastBreak: number | undefined;
  for (let index = start; index < characters.length; index++) {
    const { text = '', width: characterWidth = 0 } = characters[index] ?? {};
    if (text === '\n') return { end: index, next: index + 1 };
    if (index > start && canBreakBetween(characters[index - 1]?.text ?? '', text))
      lastBreak = index;
    width += characterWidth;
    // Blanks hang over the edge, so that no line begins with one.
    if (width > maxWidth && index > start && text !== ' ') {
      const end = lastBreak ?? index;
      return { end, next: end };
    }
  }
  return { end: characters.length, next: characters.length };
}

/** Orders a line that has words of both directions: each keeps its own. */
function inVisualOrder(characters: readonly Piece[], isRightToLeft: boolean): Piece[] {
  // One code unit for each, so that positions in the text are those of the list.
  const text = characters.map((one) => (one.text.length === 1 ? one.text : '\ufffc')).join('');
  const levels = bidi.getEmbeddingLevels(text, isRightToLeft ? 'rtl' : 'ltr');
  return bidi.getReorderedIndices(text, levels).flatMap((index) => {
    const character = characters[index];
    if (!character) return [];
    const isReversed = (levels.levels[index] ?? 0) % 2 === 1;
    const mirrored = isReversed && bidi.getMirroredCharacter(character.text);
    return [mirrored ? { ...character, text: mirrored } : character];
  });
}

function joinCharacters(characters: readonly Piece[]): Line {
  const pieces: Piece[] = [];
  for (const character of characters) {
    const last = pieces.at(-1);
    const isFont = 'family' in character.font;
    if (isFont && last?.style === character.style && last.font === character.font) {
      const joined = { text: last.text + character.text, width: last.width + character.width };
      pieces[pieces.length - 1] = { ...last, ...joined };
    } else pieces.push(character);
  }
  return { pieces, width: pieces.reduce((sum, piece) => sum + piece.width, 0) };
}
