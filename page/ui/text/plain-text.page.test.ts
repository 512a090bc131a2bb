import { expect, test } from 'vitest';
import { plainText } from './plain-text';

test.each([
  ['<p>One</p><p>Two</p>', 'One Two'],
  ['One<div>Two</div>Three<br>Four', 'One Two Three Four'],
  ['<ul><li>One<ul><li>Two</li></ul></li><li>Three</li></ul>', 'One Two Three'],
  ['<table><tr><td>One</td><td>Two</td></tr></table>', 'One Two'],
  ['<p>Un<b>bro</b>ken</p>', 'Unbroken'],
  ['Tom &amp; Ann&nbsp;&lt;b&gt; 1 < 2', 'Tom & Ann <b> 1 < 2'],
  ['<p>Seen</p><style>p { color: red }</style><script>hidden()</script>', 'Seen'],
  ['  no\nmarkup ', 'no markup'],
  ['<p><br></p>', ''],
  ['<a href="#">Li<I class="x">nk</I></a><address>Here</address>', 'Link Here'],
])('the plain text of %j is %j', (html, text) => {
  expect(plainText(html)).toBe(text);
});

test('tags that are never closed do not stall the page', () => {
  const open = Array.from({ length: 480 }, (_, index) => `<b class="${index}">`).join('');
  expect(plainText(`<p>${open}${'<p>x'.repeat(4000)}`)).toBe('x '.repeat(4000).trim());
});

test('handlers in the markup do not run', async () => {
  plainText('<img src="data:," onerror="document.body.dataset.ran = 1">');
  // The same picture, asked for later, fails later.
  await new Promise((resolve) => Object.assign(new Image(), { onerror: resolve, src: 'data:,' }));
  expect(document.body.dataset.ran).toBeUndefined();
});
