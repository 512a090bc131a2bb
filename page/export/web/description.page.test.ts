import { expect, test } from 'vitest';
import { webDescription } from './description';

const pixel = 'data:image/jpeg;base64,/9j/4AAQ';

test.each([
  ['https://example.org/a.png', ''],
  ['//host/share/a.png', ''],
  ['a.png', ''],
  [pixel, `<img src="${pixel}">`],
])('a picture with the source %s', (source, expected) => {
  const html = webDescription(`<p>See <img src="${source}">this</p>`);
  expect(html).toBe(`<p>See ${expected}this</p>`);
});

test('nothing else in a description loads anything either', () => {
  const address = 'https://example.org/a';
  const html = webDescription(`<img src="${pixel}" srcset="${pixel} 1x, ${address} 2x">
    <video poster="${address}" src="${address}"></video><audio><source src="${address}"></audio>
    <picture><source srcset="${address}"></picture><video><track src="${address}"></video>
    <table background="${address}"></table><p style="background: url(${address})">Text</p>`);
  expect(html).not.toContain(address);
  expect(html).toContain(`<img src="${pixel}">`);
  expect(webDescription(`<a href="${address}">Link</a>`)).toContain(address);
});
