/** Reads the label under a click from a screenshot, offline. A wrong label is worse than none. */
import { accessSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { OEM, PSM, type Word, type Worker, createWorker } from 'tesseract.js';
import { locateText } from './locate-text';
import { type Click, type TextLineImage, cutStrip, renderTextLine } from './strip';

/** The screen's language is unknown. The Spanish model reads English equally well, and keeps accents. */
const LANGUAGE = 'spa';
/** The confidence that a label's weakest word needs when both readings agree, and when they don't. */
const MIN_CONFIDENCE = { agreed: 90, disputed: 93 };
const MAX_LABEL_LENGTH = 60;
const SEPARATOR = /^[|»›>·•]+$/;

interface Reading {
  readonly text: string;
  readonly confidence: number;
}

let recognizer: Promise<Worker> | undefined;

/** Returns plain text, or undefined when unsure. Throws if the image is no JPEG. */
export async function readClickLabel(click: Click): Promise<string | undefined> {
  const strip = cutStrip(click);
  const box = strip && locateText(strip);
  if (!strip || !box) return undefined;
  const plain = await recognize(renderTextLine(strip, box, false));
  const erased = await recognize(renderTextLine(strip, box, true));
  const [best, other] = erased.confidence > plain.confidence ? [erased, plain] : [plain, erased];
  const isAgreed = lettersOf(best.text) === lettersOf(other.text);
  // Letters lost under the pointer can leave a word that is read with confidence.
  const isWhole = lettersOf(best.text).length >= lettersOf(other.text).length;
  const isSure = best.confidence >= (isAgreed ? MIN_CONFIDENCE.agreed : MIN_CONFIDENCE.disputed);
  return isWhole && isSure && best.text.length <= MAX_LABEL_LENGTH ? best.text : undefined;
}

async function recognize({ file, clickX, lineHeight }: TextLineImage): Promise<Reading> {
  recognizer ??= startRecognizer();
  const { data } = await (await recognizer).recognize(file, {}, { blocks: true, text: false });
  const found = (data.blocks ?? [])
    .flatMap((block) => block.paragraphs)
    .flatMap((paragraph) => paragraph.lines)
    .flatMap((line) => line.words);
  const words = trimStrayWords(clickedPart(found, clickX));
  const text = words
    .map((word) => word.text)
    .join(' ')
    .replace(/\.{2,}$/, '…')
    .replace(/[:.,]$/, '');
  const isLabel = /\p{L}{2}/u.test(text) && !hasGap(words, lineHeight);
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
    lettersOf(text) !== '' &&
    !/^\p{L}$/u.test(text) &&
    (text.length > 2 || confidence >= MIN_CONFIDENCE.agreed);
  const first = words.findIndex(isWord);
  return first < 0 ? [] : words.slice(first, words.findLastIndex(isWord) + 1);
}

/** A highlighted menu title has its colours reversed and is not read, which would join its two neighbours. */
function hasGap(words: readonly Word[], maxWidth: number): boolean {
  return words.some(({ bbox }, index) => (words[index + 1]?.bbox.x0 ?? 0) - bbox.x1 > maxWidth);
}

function lettersOf(text: string): string {
  return text.replace(/[^\p{L}\p{N}]/gu, '');
}

async function startRecognizer(): Promise<Worker> {
  const langPath = join(dirname(require.resolve('@tesseract.js-data/spa')), '4.0.0_best_int');
  // Missing data would make the start hang.
  accessSync(join(langPath, `${LANGUAGE}.traineddata.gz`));
  const worker = await createWorker(LANGUAGE, OEM.LSTM_ONLY, {
    // Without it, the data would be downloaded.
    langPath,
    // Without it, a copy of the data would be written to the working directory.
    cacheMethod: 'none',
    // Without it, a failed job would throw outside its promise as well as rejecting it.
    errorHandler: () => undefined,
  });
  await worker.setParameters({ tessedit_pageseg_mode: PSM.SINGLE_LINE, user_defined_dpi: '300' });
  return worker;
}
