/*
 * Checks `fitText` on one text in three heights: everything fits, blank lines go, and finally the
 * font shrinks too.
 */
import { expect, test } from 'vitest';
import { fitText } from './shapes';

test.each([
  [4, 'a\n\nb\n\nc', 14],
  [1, 'a\nb\nc', 14],
  [0.6, 'a\nb\nc', 10],
])('in a box %f inches high, blank lines go before the letters shrink', (h, text, fontSize) => {
  const shape = { x: 0, y: 0, w: 5, h, text: 'a\n\nb\n\nc', fontSize: 14 };
  expect(fitText(shape, 'Arial')).toMatchObject({ text, fontSize });
});
