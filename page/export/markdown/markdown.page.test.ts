/*
 * Checks the Markdown in two ways. Small HTML fragments are compared with the exact text that
 * htmlToMarkdown returns; other cases are rendered back to HTML by marked and judged by the
 * elements and text that come out. The second way leaves the notation open, so bold may be written
 * with asterisks or as a tag. The last test does this with a whole guide from generateMarkdown.
 */
import { marked } from 'marked';
import { expect, test } from 'vitest';
import { HIDDEN_TEXT, testExportInput } from '../testing/test-guide';
import { generateMarkdown } from './generate';
import { htmlToMarkdown } from './html-to-markdown';

function render(markdown: string): HTMLElement {
  return new DOMParser().parseFromString(marked(markdown, { async: false }), 'text/html').body;
}

// In the second row the blank after "now" moves out of the bold part. In the third, "b" is
// indented by three blanks, the width of "1. ".
test.each([
  ['<p>a</p><p></p><div>b</div>c', 'a\n\nb\n\nc'],
  ['<b>Save <i>now</i> </b><strike>or</strike> <u>never</u>', '**Save *now*** ~~or~~ never'],
  ['<ol><li>a<ul><li>b</li></ul></li><li>c</li></ol>', '1. a\n   * b\n2. c'],
  ['<blockquote><p>a</p><p>b</p></blockquote>', '> a\n>\n> b'],
  ['&lt;a&gt; &amp; <code>&lt;b&gt;</code>', '&lt;a> &amp; `<b>`'],
  ['<a href="https://example.org/a (b)">[x]</a>', '[\\[x\\]](https://example.org/a%20\\(b\\))'],
  ['<p><img src="data:image/png;base64,AA=="></p>', ''],
])('%s', (html, markdown) => {
  expect(htmlToMarkdown(html)).toBe(markdown);
});

// Each case holds something that could end the code early or open another: backticks, tildes or an
// empty line.
test.each([
  '<pre>```\n&lt;img src=x&gt;</pre>',
  '<p>`<code>&lt;img src=x&gt;</code></p>',
  '<p>~~~</p><pre>~~~\n&lt;img src=x&gt;</pre>',
  '<p><code>a<br><br>&lt;img src=x&gt;</code></p>',
])('typed markup stays text in %s', (html) => {
  // Text content shows the tag only if it was kept as text; a real picture element has none.
  expect(render(htmlToMarkdown(html)).textContent).toContain('<img src=x>');
});

test.each([
  '<p><b>「保存」</b>を押して、<i>待つ</i>。</p>',
  '<p><b>a <i>b</i>c</b> <b>Note:</b>text, Un<b>bro</b>ken</p>',
])('a converter finds the marks of %s', (html) => {
  // Counts tags and their equivalents alike, because the converter falls back to tags where
  // asterisks would not be recognised.
  const marks = (element: Element) =>
    Array.from(element.querySelectorAll('b, strong, i, em'), (mark) => mark.textContent);
  const given = new DOMParser().parseFromString(html, 'text/html').body;
  const converted = render(htmlToMarkdown(html));
  expect(marks(converted)).toEqual(marks(given));
  expect(converted.textContent.trim()).toBe(given.textContent);
});

test('a table stays one, with line breaks, marks and pipes in its cells', () => {
  const html =
    '<p>a</p><table><tr><th>b<th>c</tr><tr><td><p>d | <code>|</code></p><p>e</p><td><b>f</b></tr></table>g';
  const page = render(htmlToMarkdown(html));
  const rows = Array.from(page.querySelectorAll('tr'), ({ cells }) =>
    Array.from(cells, (cell) => cell.innerHTML),
  );
  expect(rows).toEqual([
    ['<strong>b</strong>', '<strong>c</strong>'],
    ['d | <code>|</code><br>e', '<strong>f</strong>'],
  ]);
  // "g" as a paragraph of its own proves that the table ended before it.
  expect(Array.from(page.querySelectorAll('p'), (each) => each.textContent)).toEqual(['a', 'g']);
});

test('a converter finds every picture, and an anchor for each link but that of a missing guide', async () => {
  const { blob } = await generateMarkdown(await testExportInput());
  const page = render(await blob.text());
  const dangling = Array.from(page.querySelectorAll<HTMLAnchorElement>('a[href^="#"]'))
    .filter(({ hash }) => !page.querySelector(`a[name="${hash.slice(1)}"]`))
    .map((link) => link.text);
  expect(dangling).toEqual(['Guía no encontrada']);
  expect(page.querySelectorAll('img')).toHaveLength(6);
  expect(page.querySelector('blockquote h4')?.textContent).toBe('5.1. Choose the printer');
  expect(page.querySelector('blockquote pre')?.textContent).toContain('--send\n  --to');
  expect(page.textContent).not.toContain(HIDDEN_TEXT);
});
