/** Reads the label under a click, offline. A wrong label is worse than none. */
import { dirname, join } from 'node:path';
import {
  OEM,
  PSM,
  type Symbol as Letter,
  type Word,
  type Worker,
  createWorker,
} from 'tesseract.js';
import { messageOf } from '#model/errors';
import { decodeLabelStrip, showSameContent, showsTextCursor } from './label-views';
import { lettersOnly } from './letters-only';
import { locateText } from './locate-text';
import {
  type Click,
  type Rendering,
  type Strip,
  type TextLineImage,
  cutStrip,
  renderTextLine,
} from './strip';

/** The screen's language is unknown. The Spanish model reads English equally well, and keeps accents. */
const LANGUAGE = 'spa';
/** Their models know letters that the Spanish one takes for similar ones, such as "B" for "ß". */
const OTHER_LANGUAGES = ['deu', 'fra', 'cat'];
const OTHER_LETTERS = /[àâäæçèêëîïòôöùûüÿœß]/giu;
/** The confidence that only words of the model's own language reach. */
const CERTAIN = 94;
/** The German model is hardly more certain of "menü" than the Spanish one is of "menú". */
const MIN_LEAD = 2;
/** The confidence that a label's weakest word needs. The pointer can turn letters into others. */
const MIN_CONFIDENCE = { uncovered: 70, covered: 90 };
const MAX_LABEL_LENGTH = 60;
const SEPARATOR = /^[|»›>·•]+$/;
/** Such as "Ctrl+H" or "F7", beside a menu entry. */
const SHORTCUT = /\s+(\p{L}+\+\S+|F\d{1,2})$/u;
/** The recognizer knows no tilde, and "AI" and "Al" can look the same. */
const AMBIGUOUS = /—|(^|\s)Al(\s|$)/;
/** Two letters are mostly an icon. This is the commonest button, and no word of the model's language. */
const SHORT_LABEL = /^ok$/i;
/** As it is read in front of a label. */
const RADIO_BUTTON = /^\(.\)$/;
/** Under the pointer, "to" becomes "ta": too few letters are left to tell. */
const MIN_COVERED_LENGTH = 4;
/** Letters whose capital has the same shape, and letters that are as tall as their small form. */
const SAME_SHAPE = /^[cosuvwxz]$/;
const SMALL_LETTER = /^[acemnorsuvwxz]$/;
/** A space's width as a share of the line's height. Within a word, gaps have up to 0.2. */
const MIN_SPACE = 0.24;
const MAX_SPACE = 0.5;
/** By how much a space is wider than the usual gap of a word, whose letters may be spaced out. */
const MIN_SPACE_RATIO = 1.5;
/** Stands for letters that are not known. */
const UNKNOWN = '\uFFFD';
/** How much wider an "m" is than the usual small letter if it hides an "r". Others have up to 1.8. */
const MIN_JOINED_RATIO = 2.2;
/** How much taller a capital is, in pixels of the rendered line. */
const MIN_CAPITAL_RISE = 3;

interface Reading {
  readonly text: string;
  readonly confidence: number;
}

/** By language. Each has a thread of its own. */
const recognizers = new Map<string, Promise<Worker>>();

/** Returns plain text, or undefined when unsure. Throws if a picture cannot be decoded. */
export async function readClickLabel(click: Click): Promise<string | undefined> {
  const views = click.labelStrip ? decodeLabelStrip(click.labelStrip) : undefined;
  if (views && showSameContent(views)) {
    if (showsTextCursor(views)) return undefined;
    const before = { at: views.before, isUnderPointer: () => false };
    return readStrip(before, [{ zoom: 2 }, { zoom: 3 }], MIN_CONFIDENCE.uncovered);
  }
  const strip = cutStrip(click);
  const renderings = [{ zoom: 2 }, { zoom: 2, erasePointer: true }];
  return strip && readStrip(strip, renderings, MIN_CONFIDENCE.covered);
}

async function readStrip(
  strip: Strip,
  renderings: readonly Rendering[],
  minConfidence: number,
): Promise<string | undefined> {
  const box = locateText(strip);
  if (!box) return undefined;
  const letters = { ...strip, at: lettersOnly(strip.at, box) };
  const images = renderings.map((rendering) => renderTextLine(letters, box, rendering));
  const readings: Reading[] = [];
  for (const image of images) readings.push(await recognize(image, LANGUAGE));
  let best = agreedReading(readings);
  if (!best || best.confidence < CERTAIN) {
    const other = await readOtherLetters(images, readings);
    if (other && other.confidence > (best?.confidence ?? 0) + MIN_LEAD) best = other;
  }
  if (!best || best.confidence < minConfidence || AMBIGUOUS.test(best.text)) return undefined;
  return best.text.length <= MAX_LABEL_LENGTH ? best.text : undefined;
}

/** Returns the best reading if those of all renderings agree. */
function agreedReading(readings: readonly Reading[]): Reading | undefined {
  const isAgreed = new Set(readings.map(({ text }) => lettersOf(text).toLowerCase())).size === 1;
  return isAgreed ? readings.toSorted((a, b) => b.confidence - a.confidence)[0] : undefined;
}

/** Returns what another model is certain of, if it differs from the Spanish reading only in the other letters. */
async function readOtherLetters(
  images: readonly TextLineImage[],
  spanish: readonly Reading[],
): Promise<Reading | undefined> {
  const read = async (language: string) => {
    const readings: Reading[] = [];
    for (const image of images) {
      const reading = await recognize(image, language);
      if (!spanish.some(({ text }) => isRespelled(text, reading.text, language))) return undefined;
      readings.push(reading);
    }
    return agreedReading(readings);
  };
  const others = await Promise.all(
    OTHER_LANGUAGES.map((language) =>
      read(language).catch((error: unknown) => {
        // The Spanish reading still counts.
        console.warn(`Labels are read without "${language}": ${messageOf(error)}`);
        return undefined;
      }),
    ),
  );
  return others.find((other) => other && other.confidence >= CERTAIN);
}

/** Whether a text has other letters, and all the rest is as the Spanish model read it. It can take one for two. */
function isRespelled(spanish: string, text: string, language: string): boolean {
  // Catalan has "pàgina" for "página", and would be certain of it in a Spanish program.
  const mistaken = language === 'cat' ? '[^áéíóú]{1,2}' : '.{1,2}';
  const letters = lettersOf(text);
  const pattern = letters.replace(OTHER_LETTERS, mistaken);
  return pattern !== letters && new RegExp(`^${pattern}$`, 'iu').test(lettersOf(spanish));
}

async function recognize(image: TextLineImage, language: string): Promise<Reading> {
  const recognizer = recognizers.get(language) ?? startRecognizer(language);
  recognizers.set(language, recognizer);
  const { data } = await (
    await recognizer
  ).recognize(image.file, {}, { blocks: true, text: false });
  const found = (data.blocks ?? [])
    .flatMap((block) => block.paragraphs)
    .flatMap((paragraph) => paragraph.lines)
    .flatMap((line) => line.words);
  const part = clickedPart(found, image.clickX);
  const words = trimStrayWords(part);
  const text = words
    .map((word) => spaced(spell(word, words, image), word, image))
    .join(' ')
    .replace(SHORTCUT, '')
    // The Spanish model does not know the ampersand.
    .replace(/(?<=\p{L} )[€£](?= \p{L})/u, '&')
    .replace(/\.{2,}$/, '…')
    .replace(/[:.,]$/, '');
  const isUnsure = words.some(
    (word) =>
      word.text.length < MIN_COVERED_LENGTH &&
      !SHORT_LABEL.test(word.text) &&
      image.isUnderPointer(word.bbox),
  );
  // A short last word, such as "In", can be trimmed with the icons.
  const [last, next] = part.slice(part.findLastIndex((word) => words.includes(word)));
  const isCutShort = last && next && next.bbox.x0 - last.bbox.x1 < MAX_SPACE * image.lineHeight;
  const isLabel =
    /\p{L}{2}/u.test(text) &&
    !text.includes(UNKNOWN) &&
    !isUnsure &&
    !isCutShort &&
    !missesLetter(words) &&
    !hasGap(words, image.lineHeight);
  return { text, confidence: isLabel ? Math.min(...words.map((word) => word.confidence)) : 0 };
}

/** Of "previous | next | index", returns the part that was clicked. */
function clickedPart(words: readonly Word[], clickX: number): Word[] {
  let part: Word[] = [];
  for (const word of words) {
    if (!SEPARATOR.test(word.text)) part.push(word);
    else if (word.bbox.x1 < clickX) part = [];
    else break;
  }
  return part;
}

/** Icons, check boxes and the pointer come out as a letter or two at either end. */
function trimStrayWords(words: readonly Word[]): Word[] {
  const isWord = ({ text, confidence }: Word) =>
    !/^\p{L}?$/u.test(lettersOf(text)) &&
    (text.length > 2 || confidence >= MIN_CONFIDENCE.covered || SHORT_LABEL.test(text));
  const first = words.findIndex((word) => isWord(word) && !RADIO_BUTTON.test(word.text));
  return first < 0 ? [] : words.slice(first, words.findLastIndex(isWord) + 1);
}

/** The recognizer takes "View" for "view". Its first letter is taller than the small ones of the line. */
function spell({ text, symbols }: Word, line: readonly Word[], { topOf }: TextLineImage): string {
  const [first, ...others] = symbols;
  if (!first || !SAME_SHAPE.test(first.text)) return text;
  const capitalized = text.charAt(0).toUpperCase() + text.slice(1);
  if (/^\p{Lu}+$/u.test(text.slice(1))) return capitalized;
  const tops = line
    .flatMap((word) => word.symbols.slice(1))
    .filter((letter: Letter) => SMALL_LETTER.test(letter.text))
    .map(({ bbox }) => topOf(bbox))
    .toSorted((a, b) => a - b);
  // On its right, the box can reach into a tall second letter, as in "shows". A box that begins with the next one,
  // as beside an icon, is too narrow to halve.
  const { x0, x1 } = first.bbox;
  const isApart = (others[0]?.bbox.x0 ?? 0) > x0;
  const top = topOf({ x0, x1: isApart ? Math.ceil((x0 + x1) / 2) : x1 });
  const rise = (tops[tops.length >> 1] ?? 0) - top;
  return rise >= MIN_CAPITAL_RISE ? capitalized : text;
}

/** Puts the spaces that the recognizer has missed. */
function spaced(text: string, { bbox }: Word, { gaps, lineHeight }: TextLineImage): string {
  const inside = gaps
    .filter(({ x0, x1 }) => x0 > bbox.x0 && x1 < bbox.x1)
    .map(({ x0, x1 }) => x1 - x0);
  const usual = inside.toSorted((a, b) => a - b)[inside.length >> 1] ?? 0;
  const minSpace = Math.max(MIN_SPACE * lineHeight, MIN_SPACE_RATIO * usual);
  if (inside.every((gap) => gap < minSpace)) return text;
  const letters = [...text];
  // Where letters touch, it is not known which of them the space is between.
  if (letters.length !== inside.length + 1) return UNKNOWN;
  return letters
    .map((letter, index) => ((inside[index - 1] ?? 0) >= minSpace ? ` ${letter}` : letter))
    .join('');
}

/** Where "r" and "m" touch, the recognizer can take both for one wide "m". */
function missesLetter(words: readonly Word[]): boolean {
  const letters = words.flatMap(({ symbols }) => symbols);
  const widthOf = ({ bbox }: Letter) => bbox.x1 - bbox.x0;
  const widths = letters.filter(({ text }) => SMALL_LETTER.test(text)).map(widthOf);
  const usual = widths.toSorted((a, b) => a - b)[widths.length >> 1] ?? 0;
  return letters.some(
    (letter, index) =>
      letter.text === 'm' &&
      letters[index - 1]?.text !== 'r' &&
      widthOf(letter) >= MIN_JOINED_RATIO * usual,
  );
}

/** A highlighted menu title has its colours reversed and is not read, which would join its two neighbours. */
function hasGap(words: readonly Word[], maxWidth: number): boolean {
  return words.some(({ bbox }, index) => (words[index + 1]?.bbox.x0 ?? 0) - bbox.x1 > maxWidth);
}

function lettersOf(text: string): string {
  return text.replace(/[^\p{L}\p{N}]/gu, '');
}

async function startRecognizer(language: string): Promise<Worker> {
  const folder = dirname(require.resolve(`@tesseract.js-data/${language}`));
  const langPath = join(folder, '4.0.0_best_int');
  const worker = await new Promise<Worker>((resolve, reject) => {
    createWorker(language, OEM.LSTM_ONLY, {
      // Without it, the data would be downloaded.
      langPath,
      // Without it, a copy of the data would be written to the working directory.
      cacheMethod: 'none',
      // Without it, unreadable data would make the start hang, and a failed job would throw outside its promise.
      errorHandler: reject,
    }).then(resolve, reject);
  });
  await worker.setParameters({ tessedit_pageseg_mode: PSM.SINGLE_LINE, user_defined_dpi: '300' });
  return worker;
}
