import { expect, test } from 'vitest';
import { sanitizeHtml } from './sanitize';

const picture = '<img src="data:image/png;base64,iVBORw0KGgo=" width="40">';

test.each([
  ['formatting', '<h2>A</h2><p><b>b</b> <font color="#ff0000">c</font></p><ol><li>d</li></ol>'],
  ['tables', '<table><tbody><tr><td colspan="2">a</td></tr></tbody></table>'],
  ['links and pictures', `<a href="https://example.org/?a=1">a</a><a href="#note">b</a>${picture}`],
  ['colours and sizes', '<p style="color: red; text-align: center; width: 50%;">a</p>'],
])('keeps %s', (_what, html) => {
  expect(sanitizeHtml(html)).toBe(html);
});

test.each([
  ['a script', 'a<script>alert(1)</script>', 'a'],
  ['an event handler', '<img src="x:" onerror="alert(1)">', '<img>'],
  ['a script address', '<a href=" java\nscript:alert(1)">a</a>', '<a>a</a>'],
  ['a link to a page of the program', '<a href="/index.html">a</a>', '<a>a</a>'],
  ['sound that starts by itself', '<audio autoplay></audio>', '<audio></audio>'],
  ['a frame', '<iframe src="https://example.org"></iframe><object data="a"></object>', ''],
  ['the id of a step', '<p id="step-1">a</p>', '<p>a</p>'],
  ['a style sheet', '<p>a</p><style>* { display: none }</style>', '<p>a</p>'],
  ['a form', '<form action="https://example.org"><input name="a">b</form>', 'b'],
  [
    'a cover over the window',
    '<p class="scrim" style="position: fixed; inset: 0; color: red">a</p>',
    '<p style="color: red;">a</p>',
  ],
  [
    'a hidden request',
    '<p style="color: red; list-style-image: url(https://e.org)">a</p>',
    '<p style="color: red;">a</p>',
  ],
  [
    'markup hidden in markup',
    '<svg><p><style><g title="</style><img src=x onerror=alert(1)>">',
    '',
  ],
])('removes %s', (_what, html, clean) => {
  const result = sanitizeHtml(html);
  expect(result).not.toMatch(/onerror|alert/);
  expect(result).toContain(clean);
  expect(result.length).toBeLessThan(html.length);
});
