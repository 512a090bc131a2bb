import { expect, test } from 'vitest';
import { markdownToHtml } from './markdown';

test.each([
  [undefined, ''],
  [
    'Hello **world**\n\n* a\n* b\nEnd',
    '<p>Hello <strong>world</strong></p><ul><li>a</li><li>b</li></ul><p>End</p>',
  ],
  ['  * **a**\r\n\r\n* b', '<ul><li><strong>a</strong></li></ul><ul><li>b</li></ul>'],
  ['* one *two* three', '<p><em> one </em>two* three</p>'],
  ['# Title\n- item', '<p># Title</p><p>- item</p>'],
])('markdownToHtml(%j)', (text, html) => {
  expect(markdownToHtml(text)).toBe(html);
});
