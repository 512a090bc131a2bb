import type { KbQuery } from '../knowledge/records';
import { foldText } from './query-log';
import { stopWords } from './stop-words';

export interface WordCount {
  readonly word: string;
  readonly count: number;
}

const MIN_LENGTH = 3;
const MIN_COUNT = 6;
const MAX_WORDS = 50;
/** Deleted without leaving a gap, so "e-mail" counts as "email". */
const PUNCTUATION = /[^\p{L}\p{Nd}_\s]/gu;

/** The most frequent words of the questions. Words of equal count keep the order of their first use. */
export function mostUsedWords(queries: readonly Pick<KbQuery, 'query'>[]): WordCount[] {
  const spellings = new Map<string, number>();
  for (const { query } of queries) {
    for (const spelling of query.split(/\s+/))
      spellings.set(spelling, (spellings.get(spelling) ?? 0) + 1);
  }
  // Normalizing is the slow part, so it is done once for each spelling and not for each use.
  const counts = new Map<string, number>();
  for (const [spelling, uses] of spellings) {
    const word = foldText(spelling).replace(PUNCTUATION, '');
    counts.set(word, (counts.get(word) ?? 0) + uses);
  }
  return Array.from(counts, ([word, count]) => ({ word, count }))
    .filter(({ word, count }) => count >= MIN_COUNT && isMeaningful(word))
    .toSorted((a, b) => b.count - a.count)
    .slice(0, MAX_WORDS);
}

function isMeaningful(word: string): boolean {
  return Array.from(word).length >= MIN_LENGTH && !stopWords.has(word);
}
