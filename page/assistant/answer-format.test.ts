/*
 * Checks that an answer gives the same HTML whether it is formatted whole or in parts, and which
 * guide markers are cut out.
 */
import { expect, test } from 'vitest';
import { formatAIResponseToHtml, splitAnswer } from './answer-format';

// A lone '* ' is trimmed to '*', which no longer starts with the bullet, so it stays a paragraph.
// Bold does not cross a line break, because lines are formatted one by one.
test.each([
  ['* a\n  * **b**\nc', '<ul><li>a</li><li><strong>b</strong></li></ul><p>c</p>'],
  ['* a\n\n* b', '<ul><li>a</li></ul><ul><li>b</li></ul>'],
  ['*a\n* \n- b', '<p>*a</p><p>* </p><p>- b</p>'],
  ['**a** **b** **c\nd**', '<p><strong>a</strong> <strong>b</strong> **c</p><p>d**</p>'],
  [`**<b a="'">**&`, '<p><strong>&lt;b a=&quot;&#39;&quot;&gt;</strong>&amp;</p>'],
])('%j is formatted alike whole and in parts', (text, html) => {
  expect(formatAIResponseToHtml(text)).toBe(html);
  const parts = splitAnswer(text).flatMap((part) => (part.kind === 'text' ? part.text : []));
  expect(parts.map(formatAIResponseToHtml).join('')).toBe(html);
});

test('markers are cut out; an empty, broken or unfinished one stays text', () => {
  // The blank between the first two markers is dropped as an empty text. The line break spoils the
  // marker of 'd' and then splits the text there, which leaves its bracket in the next part.
  expect(splitAnswer('See [GUIDE: a&b ] [GUIDE:c] now [GUIDE:] [GUIDE:d\n] [GUIDE:e')).toEqual([
    { kind: 'text', text: 'See ' },
    { kind: 'guide', id: 'a&b' },
    { kind: 'guide', id: 'c' },
    { kind: 'text', text: ' now [GUIDE:] [GUIDE:d' },
    { kind: 'text', text: '] [GUIDE:e' },
  ]);
});
