/** Spell checking. */
import { event, oneWay } from './channel';

/**
 * A misspelling reaches the page as one event that holds the word, its suggestions and a position,
 * so showing them takes no further request to the desktop process.
 */
export interface SpellcheckData {
  readonly misspelledWord: string;
  readonly suggestions: readonly string[];
  readonly x: number;
  readonly y: number;
}

export const spellingChannels = {
  setSpellCheckLanguage: oneWay<[langCode: string]>('set-spellcheck-language', 'main', 'recorder'),
  onSpellcheckData: event<[data: SpellcheckData]>('spellcheck-context-data', 'main', 'recorder'),
  addWordToDictionary: oneWay<[word: string]>('spellcheck:addToDictionary', 'main', 'recorder'),
};
