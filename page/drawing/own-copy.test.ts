/*
 * Checks that `ownCopy` keeps bytes and type, also where an empty type means no header.
 */
import { expect, test } from 'vitest';
import { ownCopy } from './own-copy';

test.each(['image/png', ''])('a copy keeps the bytes and the type "%s"', async (type) => {
  const copy = await ownCopy(new Blob(['pixels'], { type }));
  expect([await copy.text(), copy.type]).toEqual(['pixels', type]);
});
