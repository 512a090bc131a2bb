/**
 * Joins Arabic letters by replacing them with their presentation forms. The shaping of jsPDF takes punctuation
 * and vowel marks for letters, and so joins the wrong ones.
 */

const ARABIC = /[\u0621-\u06ff\ufb50-\ufdff\ufe70-\ufefc]/;

/** Letters and the lam-alef ligatures, each with the vowel marks on it. */
const LETTER = /(\u0644[\u0622\u0623\u0625\u0627]|[^])(\p{Mn}*)/gu;
const TATWEEL = '\u0640';

/** Isolated and final, then initial and medial if the letter joins the next one. Unicode lists them in this order. */
const formsOf = new Map([[TATWEEL, Array.from({ length: 4 }, () => TATWEEL)]]);
for (let code = 0xfe80; code <= 0xfefc; code++) {
  const form = String.fromCharCode(code);
  const letter = form.normalize('NFKC');
  formsOf.set(letter, [...(formsOf.get(letter) ?? []), form]);
}

export function joinArabicLetters(text: string): string {
  if (!ARABIC.test(text)) return text;
  const letters = Array.from(text.matchAll(LETTER), ([, letter = '', marks = '']) => ({
    letter,
    marks,
    forms: formsOf.get(letter) ?? [],
  }));
  const joinsNext = (index: number) =>
    letters[index]?.forms.length === 4 && (letters[index + 1]?.forms.length ?? 0) > 1;
  return letters
    .map(({ letter, marks, forms }, index) => {
      const form = (joinsNext(index) ? 2 : 0) + (joinsNext(index - 1) ? 1 : 0);
      return (forms[form] ?? letter) + marks;
    })
    .join('');
}
