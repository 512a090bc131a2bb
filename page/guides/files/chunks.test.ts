/*
 * Checks a Blob of 15,000,000 bytes: with a chunk size of 12 * 2 ** 20 = 12,582,912 bytes there
 * are two chunks, the second holding the remaining 2,417,088.
 */
import { expect, test, vi } from 'vitest';
import { chunksOf } from './chunks';

test('a large Blob is read without slicing, in chunks whose base64 texts can be joined', async () => {
  const parts = [1, 2, 3].map((value) => new Uint8Array(5_000_000).fill(value));
  const blob = new Blob(parts);
  const slice = vi.spyOn(blob, 'slice');
  const texts: string[] = [];
  for await (const chunk of chunksOf(blob)) texts.push(Buffer.from(chunk).toString('base64'));
  expect(texts).toHaveLength(2);
  expect(texts.join('') === Buffer.concat(parts).toString('base64')).toBe(true);
  expect(slice).not.toHaveBeenCalled();
});
