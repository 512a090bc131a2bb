/** Breaks styled text into lines, and puts each line into the order in which it is printed. */
import createBidi from 'bidi-js';
import type { Rgb } from '../../colors';
import { ARABIC, joinArabicLetters } from './arabic';
import type { Face, FontChoice, FontSet } from './fonts';
import { MM_PER_POINT } from './geometry';
import { substituteFor } from './substitutes';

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

/** Text in one face and style. */
export interface Piece extends Span {
  readonly face: Face;
  readonly width: number;
}

export interface Line {
  /** From left to right. */
  readonly pieces: readonly Piece[];
  readonly width: number;
}

const ZERO_WIDTH_SPACE = '\u200b';
const CJK = /[\u3001-\u30ff\u3400-\u4dbf\u4e00-\u9fff\uac00-\ud7af\uff00-\uffef]/;
const NEVER_BEGINS_LINE =
  /[、。，．・：；？！ー）」』】〉》ぁぃぅぇぉっゃゅょァィゥェォッャュョ,.:;?!)\]]/;
const NEVER_ENDS_LINE = /[（「『【〈《([]/;

const bidi = createBidi();

/** Lines are filled greedily, and a word wider than a line is broken. Characters that no font has are left out. */
export function breakLines(fonts: FontSet, spans: readonly Span[], width: number): Line[] {
  const characters = spans.flatMap((span) => measureCharacters(fonts, span));
  const isRightToLeft = characters.some(({ text }) => ARABIC.test(text));
  const lines: Line[] = [];
  for (let start = 0; start < characters.length;) {
    const { end, next } = findLineEnd(characters, start, width);
    const line = characters.slice(start, end).filter(({ text }) => text !== ZERO_WIDTH_SPACE);
    while (line.at(-1)?.text === ' ') line.pop();
    lines.push(joinCharacters(isRightToLeft ? inVisualOrder(line) : line));
    start = next;
  }
  return lines;
}

function measureCharacters(fonts: FontSet, { text, style }: Span): Piece[] {
  const faces = fonts.facesFor(style);
  const measure = (character: string, index: number, all: readonly string[]): Piece[] => {
    const isControl = character === '\n' || character === ZERO_WIDTH_SPACE;
    for (const face of faces) {
      const width = isControl ? 0 : face.widthOf(character);
      if (width === undefined) continue;
      return [{ text: character, style, face, width: width * style.size * MM_PER_POINT }];
    }
    return Array.from(substituteFor(character, all[index + 1])).flatMap(measure);
  };
  const printable = text.normalize().replaceAll(/[\u00ad\r]/g, '');
  return Array.from(joinArabicLetters(printable)).flatMap(measure);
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

function canBreakBetween(before: string, after: string): boolean {
  if (after === ' ') return false;
  // Editors write no-break spaces where the user typed ordinary ones.
  if (/\s/.test(before) || before === ZERO_WIDTH_SPACE) return true;
  if (NEVER_BEGINS_LINE.test(after) || NEVER_ENDS_LINE.test(before)) return false;
  return CJK.test(before) || CJK.test(after);
}

/** Orders a line from the right. Latin words and numbers in it keep their own direction. */
function inVisualOrder(characters: readonly Piece[]): Piece[] {
  const text = characters.map((character) => character.text).join('');
  const levels = bidi.getEmbeddingLevels(text, 'rtl');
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
    if (last?.style === character.style && last.face === character.face) {
      const joined = { text: last.text + character.text, width: last.width + character.width };
      pieces[pieces.length - 1] = { ...last, ...joined };
    } else pieces.push(character);
  }
  return { pieces, width: pieces.reduce((sum, piece) => sum + piece.width, 0) };
}
