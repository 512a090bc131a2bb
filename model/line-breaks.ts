/** Where text may be broken into lines, and which way it runs. */

const ZERO_WIDTH_SPACE = '\u200b';
const RIGHT_TO_LEFT = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/;
const CJK = /[\u3001-\u30ff\u3400-\u4dbf\u4e00-\u9fff\uac00-\ud7af\uff00-\uffef]/;
const NEVER_BEGINS_LINE =
  /[、。，．・：；？！ー）」』】〉》ぁぃぅぇぉっゃゅょァィゥェォッャュョ”’…,.:;?!)\]]/;
const NEVER_ENDS_LINE = /[（「『【〈《“‘([]/;

/** Splits text into what a reader takes for one character, such as an emoji with its skin tone. */
const segmenter = new Intl.Segmenter();

export function splitCharacters(text: string): string[] {
  return Array.from(segmenter.segment(text), ({ segment }) => segment);
}

/** Whether a line may end between two characters: at blanks, and in scripts that have none. */
export function canBreakBetween(before: string, after: string): boolean {
  if (after === ' ') return false;
  // Editors write no-break spaces where the user typed ordinary ones.
  if (/\s/.test(before) || before === ZERO_WIDTH_SPACE) return true;
  if (NEVER_BEGINS_LINE.test(after) || NEVER_ENDS_LINE.test(before)) return false;
  return CJK.test(before) || CJK.test(after);
}

export function hasRightToLeft(text: string): boolean {
  return RIGHT_TO_LEFT.test(text);
}

/** Keeps a name together that a sentence of the other direction quotes, and in its own order. */
export function isolated(text: string): string {
  return hasRightToLeft(text) ? `\u2068${text}\u2069` : text;
}

/** The direction of the first letter, as for `dir="auto"` in HTML. */
export function directionOf(text: string): 'ltr' | 'rtl' {
  return hasRightToLeft(/\p{L}/u.exec(text)?.[0] ?? '') ? 'rtl' : 'ltr';
}
