import { useEffect, useState } from 'react';
import { desktop, isAvailable, type SpellcheckData } from '#page/outside/desktop';
import type { EditingArea } from '../editing-area';
import { TextMap } from '../text-map';

const LETTER = /[\p{L}\p{M}]/u;

/** Selects the dictionary for `lang` and holds the misspelling last reported for a right click. */
export function useSpellcheck(lang: string | undefined) {
  const [misspelling, setMisspelling] = useState<SpellcheckData>();
  useEffect(() => {
    if (!lang) return;
    if (isAvailable('setSpellCheckLanguage')) desktop.setSpellCheckLanguage(lang);
    if (!isAvailable('onSpellcheckData')) return;
    return desktop.onSpellcheckData((data) => {
      if (data.misspelledWord) setMisspelling(data);
    });
  }, [lang]);
  return { misspelling, clear: () => setMisspelling(undefined) };
}

export function addToDictionary(word: string): void {
  if (isAvailable('addWordToDictionary')) desktop.addWordToDictionary(word);
}

/** Replaces the occurrence of `word` that touches `caret`, if it is still there as a whole word. */
export function replaceWord(
  area: EditingArea,
  caret: Range,
  word: string,
  replacement: string,
): void {
  const map = new TextMap(area.element);
  const offset = map.offsetOf(caret);
  if (offset === undefined) return;
  for (let start = Math.max(0, offset - word.length); start <= offset; start++) {
    const end = start + word.length;
    const neighbours = map.text.charAt(start - 1) + map.text.charAt(end);
    if (!map.text.startsWith(word, start) || LETTER.test(neighbours)) continue;
    const range = map.rangeOf(start, end);
    if (range && area.select(range)) area.insertText(replacement);
    return;
  }
}
