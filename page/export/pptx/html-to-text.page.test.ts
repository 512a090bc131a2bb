/*
 * Pins down the line breaks, markers and indents that `htmlToText` gives to paragraphs, nested and
 * adjacent lists, and tables.
 */
import { expect, test } from 'vitest';
import { htmlToText } from './html-to-text';

test.each([
  ['<p>a</p><p> </p><p>b</p>', 'a\n\nb'],
  ['<p>a</p><ul><li>b<ul><li>c</li></ul></li></ul>d', 'a\n• b\n    • c\n\nd'],
  ['<ul><li>a</li></ul><ol><li>b</li><li>c</li></ol>', '• a\n\n1. b\n2. c'],
  ['a<table><tr><td>b<td>c<tr><td>d<td>e</table>', 'a\n\nb | c\nd | e'],
])('%s', (html, text) => {
  expect(htmlToText(html)).toBe(text);
});
