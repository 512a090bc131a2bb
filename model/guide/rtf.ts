import { escapeMarkup } from '../markup';

/** Groups whose text does not belong to the document. */
const skipped =
  /^(\*|fonttbl|colortbl|stylesheet|listtable|listoverridetable|info|pict|object|fldinst|(header|footer)[lrf]?)$/;

const signs: Readonly<Record<string, string>> = {
  par: '\n',
  line: '\n',
  sect: '\n',
  page: '\n',
  row: '\n',
  tab: ' ',
  cell: ' ',
  emspace: ' ',
  enspace: ' ',
  qmspace: ' ',
  '~': '\u00a0',
  _: '\u2011',
  emdash: '—',
  endash: '–',
  bullet: '•',
  lquote: '‘',
  rquote: '’',
  ldblquote: '“',
  rdblquote: '”',
  '\n': '\n',
  '\r': '\n',
  '\\': '\\',
  '{': '{',
  '}': '}',
};

/** Windows-1252 from 0x80 to 0x9F; all its other characters have their own codes. */
const windows = '€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8dŽ\x8f\x90‘’“”•–—˜™š›œ\x9džŸ';

/** Bullets of lists come as characters of a symbol font, which no other font has. */
const symbolFont = /[\uE000-\uF8FF]/g;

/** In turn: a control word with its number, a byte in hexadecimal, a control sign, a brace, text. */
const token = /\\([a-z]+)(-?\d+)? ?|\\'([\da-f]{2})|\\([^])|([{}])|([^\\{}\r\n]+)/gi;

interface Group {
  readonly isSkipped: boolean;
  /** How many characters stand after each Unicode character for readers that do not know it. */
  readonly substitutes: number;
}

/** The text of an RTF document, in which each character stands for one byte. Paragraphs end with a line break. */
export function rtfToPlainText(rtf: string): string {
  const outer: Group[] = [];
  let group: Group = { isSkipped: false, substitutes: 1 };
  let text = '';
  let toDrop = 0;
  const add = (characters: string) => {
    if (!group.isSkipped) text += characters.slice(toDrop);
    toDrop = Math.max(0, toDrop - characters.length);
  };
  token.lastIndex = 0;
  for (let found = token.exec(rtf); found; found = token.exec(rtf)) {
    const [, word, digits, byte, sign = '', brace, plain] = found;
    const name = word ?? sign;
    const number = Number(digits ?? 0);
    const count = Math.max(0, number);
    if (plain) add(plain);
    else if (byte) add(characterOf(Number.parseInt(byte, 16)));
    else if (brace) {
      toDrop = 0;
      if (brace === '{') outer.push(group);
      else group = outer.pop() ?? group;
    } else if (name === 'u' && digits) {
      if (!group.isSkipped) text += String.fromCharCode(number);
      toDrop = group.substitutes;
    } else if (name === 'uc') group = { ...group, substitutes: count };
    else if (name === 'bin') token.lastIndex += count;
    else if (skipped.test(name)) group = { ...group, isSkipped: true };
    else if (Object.hasOwn(signs, name)) add(signs[name] ?? '');
  }
  return text.replaceAll(symbolFont, '•').trim();
}

function characterOf(byte: number): string {
  return windows[byte - 0x80] ?? String.fromCharCode(byte);
}

/** A paragraph for each line of the text that is not empty. */
export function rtfToHtml(rtf: string): string {
  const lines = rtfToPlainText(rtf).split('\n');
  const paragraphs = lines.map((line) => line.trim()).filter(Boolean);
  return paragraphs.map((line) => `<p>${escapeMarkup(line)}</p>`).join('');
}
