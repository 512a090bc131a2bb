import { escapeMarkup } from '../markup';

/** Groups whose text does not belong to the document. */
const skipped =
  /^(\*|fonttbl|colortbl|stylesheet|listtable|listoverridetable|info|pict|object|fldinst|(header|footer)[lrf]?)$/;

const controlCharacters: Readonly<Record<string, string>> = {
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

/** Windows-1252 from 0x80 to 0x9F; all other bytes equal their Unicode code points. */
const windows1252 = '€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8dŽ\x8f\x90‘’“”•–—˜™š›œ\x9džŸ';

/** List bullets are encoded as private-use characters of a symbol font. */
const symbolFont = /[\uE000-\uF8FF]/g;

/** Matches a control word with its parameter, a hex byte, a control symbol, a brace, or text. */
const token = /\\([a-z]+)(-?\d+)? ?|\\'([\da-f]{2})|\\([^])|([{}])|([^\\{}\r\n]+)/gi;

interface Group {
  readonly isSkipped: boolean;
  /** The number of fallback characters that follow each Unicode escape. */
  readonly fallbackLength: number;
}

/** Extracts the text of an RTF document given as a binary string, one paragraph per line. */
export function rtfToPlainText(rtf: string): string {
  const outer: Group[] = [];
  let group: Group = { isSkipped: false, fallbackLength: 1 };
  let text = '';
  let toDrop = 0;
  const add = (characters: string) => {
    if (!group.isSkipped) text += characters.slice(toDrop);
    toDrop = Math.max(0, toDrop - characters.length);
  };
  token.lastIndex = 0;
  for (let found = token.exec(rtf); found; found = token.exec(rtf)) {
    const [, word, digits, byte, symbol = '', brace, plain] = found;
    const name = word ?? symbol;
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
      toDrop = group.fallbackLength;
    } else if (name === 'uc') group = { ...group, fallbackLength: count };
    else if (name === 'bin') token.lastIndex += count;
    else if (skipped.test(name)) group = { ...group, isSkipped: true };
    else if (Object.hasOwn(controlCharacters, name)) add(controlCharacters[name] ?? '');
  }
  return text.replaceAll(symbolFont, '•').trim();
}

function characterOf(byte: number): string {
  return windows1252[byte - 0x80] ?? String.fromCharCode(byte);
}

/** Converts RTF to HTML, with one `<p>` per non-empty line. */
export function rtfToHtml(rtf: string): string {
  const lines = rtfToPlainText(rtf).split('\n');
  const paragraphs = lines.map((line) => line.trim()).filter(Boolean);
  return paragraphs.map((line) => `<p>${escapeMarkup(line)}</p>`).join('');
}
