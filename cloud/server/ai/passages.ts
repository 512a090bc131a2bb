const MIN_PASSAGE_LENGTH = 400;
/** A longer text gets longer passages rather than more of them. */
const MAX_PASSAGES = 50;

const SENTENCE_END = /[.!?]\s|[\n。！？]/;
const WORD_END = /\s/;

/** Splits running text into passages of a step's size: after a sentence if possible, else after a word. */
export function splitIntoPassages(text: string): string[] {
  const length = Math.max(MIN_PASSAGE_LENGTH, Math.ceil(text.length / MAX_PASSAGES));
  const passages: string[] = [];
  let rest = text.trim();
  while (rest) {
    const end = passageEnd(rest, length);
    passages.push(rest.slice(0, end).trim());
    rest = rest.slice(end).trimStart();
  }
  return passages;
}

function passageEnd(text: string, minLength: number): number {
  const tail = text.slice(minLength);
  const sentenceEnd = tail.slice(0, minLength).search(SENTENCE_END);
  if (sentenceEnd >= 0) return minLength + sentenceEnd + 1;
  const wordEnd = tail.length > minLength ? tail.search(WORD_END) : -1;
  return wordEnd >= 0 ? minLength + wordEnd : text.length;
}
