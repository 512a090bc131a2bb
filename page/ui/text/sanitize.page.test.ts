import { expect, onTestFinished, test } from 'vitest';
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
  ['min-width: 960px', ''],
  ['min-width: min(960px, 100vw)', ''],
  ['float: left; width: 90px', 'float: left; min-width: min(90px, 100%); max-width: 90px;'],
  [
    'float: left; width: 9em; max-width: 40%; margin: 0px 5px 0px auto',
    'float: left; max-width: 40%; margin: 0px 5px 0px auto; min-width: min(9em, 40%, 100% - 5px);',
  ],
  [
    'float: left; width: calc(50% - 20px); margin-inline-end: 20px',
    'float: left; margin-inline-end: 20px; min-width: min(50% - 20px, 100% - 20px);',
  ],
  ['float: left; width: fit-content', 'float: left;'],
  ['float: right; width: 90px', 'float: right; max-width: 90px;'],
  ['height: 20px; max-height: 5em', ''],
  ['white-space: nowrap', 'white-space: normal;'],
  ['white-space: pre !important', 'white-space: pre-wrap !important;'],
])('text with the style "%s" gets the room that it needs', (style, wanted) => {
  const html = sanitizeHtml(`<p style="color: red; ${style}">a</p>`);
  expect(html).toBe(`<p style="${`color: red; ${wanted}`.trim()}">a</p>`);
  expect(sanitizeHtml(html)).toBe(html);
});

test.each([700, 150])('columns from a web page stay apart on a page of %s px', (pageWidth) => {
  const cells = ['Price', '12.50', 'In stock'].map(
    (text) => `<span style="float: left; width: 210px;">${text}</span>`,
  );
  const page = document.createElement('div');
  page.style.width = `${pageWidth}px`;
  page.innerHTML = sanitizeHtml(cells.join(''));
  document.body.append(page);
  onTestFinished(() => page.remove());

  expect(page.scrollWidth).toBe(pageWidth);
  const texts = Array.from(page.children, (element) => {
    const range = new Range();
    range.selectNodeContents(element);
    return range.getBoundingClientRect();
  });
  for (const [index, text] of texts.slice(1).entries()) {
    const before = texts[index];
    expect(before && (text.top >= before.bottom || text.left > before.right + 20)).toBe(true);
  }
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
