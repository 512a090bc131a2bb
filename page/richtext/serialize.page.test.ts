/*
 * Parses HTML and compares its serialization with the browser's own, or with a form in which loose
 * lines have paragraphs.
 */
import { expect, test } from 'vitest';
import { serializeContent } from './serialize';

// Covers the escaping of text and attributes, and images at several depths.
test.each([
  '',
  '<p>a &amp; b&nbsp;</p><p>c</p>',
  '<p><img width="3" src="data:,one" alt="a">b<a><img src="data:,two"></a></p><img>',
  '<img src="data:,&quot; onerror=&quot;a&amp;<b>"><img src="data:,plain">',
])('the content %j is serialized as the browser does it', (html) => {
  const element = new DOMParser().parseFromString(html, 'text/html').body;
  expect(serializeContent(element)).toBe(element.innerHTML);
});

// A section around blocks is dissolved, and one with a single line becomes a paragraph that keeps
// its `dir`. With `dir` around a list it stays, as does a lone `<br>`.
test.each([
  ['one <em>two</em> three<p>four</p>', '<p>one <em>two</em> three</p><p>four</p>'],
  [
    '<ul><li>a</li></ul>b<br><ul><li>c</li></ul>\n<p>d</p>e',
    '<ul><li>a</li></ul><p>b<br></p><ul><li>c</li></ul>\n<p>d</p><p>e</p>',
  ],
  ['<br>', '<br>'],
  [
    '<section>a<ul><li>b</li></ul>\n<p>c</p></section><section dir="rtl">d<br>e</section>',
    '<p>a</p><ul><li>b</li></ul>\n<p>c</p><p dir="rtl">d<br>e</p>',
  ],
  [
    '<section>a<hr>b<a href="#c"><h2>c</h2></a></section><section dir="rtl"><ul><li>d</li></ul></section>',
    '<p>a</p><hr><p>b</p><a href="#c"><h2>c</h2></a><section dir="rtl"><ul><li>d</li></ul></section>',
  ],
])('a line outside of any paragraph gets one: %j', (html, stored) => {
  const element = new DOMParser().parseFromString(html, 'text/html').body;
  expect(serializeContent(element)).toBe(stored);
});
