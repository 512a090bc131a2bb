import { expect, test } from 'vitest';
import { sanitizeHtml } from './sanitize';

const picture = '<img src="data:image/png;base64,iVBORw0KGgo=" width="40">';
const sizedPicture = '<img style="width: 40px; height: 30px;">';
const sizedCell =
  '<td style="width: 90px; height: 30px; white-space: nowrap;"><p style="width: 90px;">a</p></td>';

test.each([
  ['formatting', '<h2>A</h2><p><b>b</b> <font color="#ff0000">c</font></p><ol><li>d</li></ol>'],
  ['tables', '<table><tbody><tr><td colspan="2">a</td></tr></tbody></table>'],
  ['links and pictures', `<a href="https://example.org/?a=1">a</a><a href="#note">b</a>${picture}`],
  ['colours and sizes', '<p style="color: red; text-align: center; width: 50%;">a</p>'],
  [
    'sizes of pictures and cells',
    `${sizedPicture}<table><tbody><tr>${sizedCell}</tr></tbody></table>`,
  ],
  ['a coloured line', '<div style="height: 4px; background-color: red;"></div>'],
  [
    'code that scrolls',
    '<pre style="white-space: pre;"><span style="white-space: pre;">a</span></pre>',
  ],
])('keeps %s', (_what, html) => {
  expect(sanitizeHtml(html)).toBe(html);
});

test.each([
  ['width: 960px', 'max-width: 960px;'],
  ['width: 960px; max-width: 50%', 'max-width: 50%;'],
  ['width: 1px; height: 1px; white-space: nowrap', 'white-space: normal;'],
  ['height: 20px; max-height: 5em', ''],
  ['white-space: nowrap', 'white-space: normal;'],
  ['white-space: pre !important', 'white-space: pre-wrap !important;'],
])('text with the style "%s" gets the room that it needs', (style, wanted) => {
  const html = sanitizeHtml(`<p style="color: red; ${style}">a</p>`);
  expect(html).toBe(`<p style="${`color: red; ${wanted}`.trim()}">a</p>`);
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
    'the height of a box in which a chart measures itself',
    '<div style="color: red; height: 1000000px"></div>',
    '<div style="color: red;"></div>',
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
