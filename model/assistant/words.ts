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
  const counts = new Map<string, number>();
  for (const { query } of queries) {
    for (const word of foldText(query).replace(PUNCTUATION, '').split(/\s+/))
      counts.set(word, (counts.get(word) ?? 0) + 1);
  }
  return Array.from(counts, ([word, count]) => ({ word, count }))
    .filter(({ word, count }) => count >= MIN_COUNT && isMeaningful(word))
    .toSorted((a, b) => b.count - a.count)
    .slice(0, MAX_WORDS);
}

function isMeaningful(word: string): boolean {
  return Array.from(word).length >= MIN_LENGTH && !stopWords.has(word);
}
