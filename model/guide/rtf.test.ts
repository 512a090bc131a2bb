/*
 * Runs a whole document through the text extraction, then short RTF strings through the HTML
 * conversion that builds on it.
 */
import { expect, test } from 'vitest';
import { rtfToHtml, rtfToPlainText } from './rtf';
import document from './testing/word-processor.rtf?raw';

test('extracts only the body text of a word processor document', () => {
  const lines = rtfToPlainText(document).split('\n');
  expect(lines.map((line) => line.trim())).toEqual([
    'Abre Configuración y elige «Año».',
    'Guarda en C:\\temp\\uñas{1} – it’s 5 € < 6.',
    'Second line after a tab',
    'See the help page, ελληνικά 🙂.',
    '• First item',
    '• Second item',
    'Left Right',
    'The end',
  ]);
});

test.each([
  ['', ''],
  ['{\\rtf1 One group}', '<p>One group</p>'],
  ['{\\rtf1\\pard\\f0 double\\par  \\par\r\nt\nwo\\par}', '<p>double</p><p>two</p>'],
  ["{\\rtf1 a<b \\'93q\\'94 \\u8217 'x \\uc0\\u241 y}", '<p>a&lt;b “q” ’x ñy</p>'],
  ['{\\rtf1{\\pict\\bin3 }{}ff}{\\constructor kept}{\\*\\new gone}}', '<p>kept</p>'],
  ['{\\rtf1 no \\bin numbers \\bin-5 a\\u t \\uc-1\\u97 ll}', '<p>no numbers at all</p>'],
])('%s', (rtf, html) => {
  expect(rtfToHtml(rtf)).toBe(html);
});
