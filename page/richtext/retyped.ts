/** Text behind which a sentence or a line begins. */
const BEFORE_SENTENCE = /(^|\n|[.!?…]\p{P}*)\s*$/u;

/** The space behind a sentence, or the next line. Nothing splits "3. Stock", "z. B. Tee", "Dr. Sommer" or "9 a.m. sharp". */
const SENTENCE_END = /\n|(?<=(\p{Ll}{2}\.|[!?…])\p{P}*)\s(?!\s*[\p{Ll}\p{N}])/u;

/** The space to come behind a sentence that nothing follows yet, or the next line. */
const LAST_END = /\n|(?<=(\p{Ll}{2}\.|[!?…])\p{P}*)\s$/u;

/** The space behind the first word, if that ends a sentence. */
const FIRST_WORD_END = /(?<=^\S*[.!?…:]\p{P}*)\s/u;

/** Text that somebody types in place of other text, as to correct the end of a sentence. */
export interface Retyped {
  /** What was there. */
  readonly old: string;
  readonly typed: string;
  /** All text in front of both. */
  readonly before: string;
}

/** Returns how much has been typed until the sentence has ended, or undefined if it goes on. */
export function endOfRetyped({ old, typed, before }: Retyped): number | undefined {
  const isBehindSpace = old.endsWith(' ');
  // Behind a dictation, another mark is enough: "Go in. " becomes "Go in, ".
  const isOtherMark = isBehindSpace && /^\p{P}*\s/u.test(typed);
  if (!isOtherMark && !old.trim()) return 0;
  const end = (isOtherMark ? [/\s/] : endsOf(old, before))
    .map((pattern) => `${typed} `.search(pattern))
    .find((index) => index >= 0);
  return end !== undefined && isBehindSpace && typed[end] === ' ' ? end + 1 : end;
}

/** Returns what ends the text that is typed in place of `old`, the surest first. */
function endsOf(old: string, before: string): RegExp[] {
  // Whole sentences stay together, since "Mrs. Jones" looks like the end of one.
  if (BEFORE_SENTENCE.test(before) || SENTENCE_END.test(old.trim())) return [LAST_END];
  // The rest of a word, as of a corrected typo, ends the sentence as it did before.
  return /[\p{L}\p{N}]$/u.test(before) ? [FIRST_WORD_END, SENTENCE_END] : [SENTENCE_END];
}

/** Whether who pauses may still go on. Only a single word that is corrected, without a full stop, is finished then. */
export function isUnfinished({ old, typed }: Retyped): boolean {
  const isWord = !/\s/.test(old.trim() + typed) && !BEFORE_SENTENCE.test(old);
  return !isWord && !BEFORE_SENTENCE.test(typed);
}
