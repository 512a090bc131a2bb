import JSZip from 'jszip';
import { expect, test } from 'vitest';
import { hasMoreXmlThan } from './unpacked-size';

const xml = (length: number) => `\ufeff\n<w:t>${'x'.repeat(length)}</w:t>`;
const limit = { bytes: 1000, tags: 100 };
const png = Uint8Array.from({ length: 200_000 }, (_, index) => 7 + (index % 60));

async function zip(parts: Readonly<Record<string, string | Uint8Array>>): Promise<Uint8Array> {
  const file = new JSZip();
  for (const [name, content] of Object.entries(parts)) file.file(name, content);
  return file.generateAsync({ type: 'uint8array', compression: 'DEFLATE' });
}

/** Overwrites the unpacked sizes that the file states. */
function withFalseSizes(bytes: Uint8Array): Uint8Array {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  for (let at = 0; at < bytes.length - 28; at++) {
    if (view.getUint32(at) === 0x504b0304) view.setUint32(at + 22, 10, true);
    if (view.getUint32(at) === 0x504b0102) view.setUint32(at + 24, 10, true);
  }
  return bytes;
}

test.each([
  ['short texts', false, { 'a.xml': xml(400), 'b.xml': xml(400) }],
  ['a large picture', false, { 'a.xml': xml(400), 'a.png': png }],
  ['one long text', true, { 'a.xml': xml(1000) }],
  ['texts that are long together', true, { 'a.xml': xml(600), 'b.xml': xml(600) }],
  ['a text with the name of a picture', true, { 'a.png': xml(1000) }],
  ['many short tags', true, { 'a.xml': '<p/>'.repeat(101) }],
])('%s: too large: %s', async (_name, isMore, parts) => {
  const file = await zip(parts);
  expect(await hasMoreXmlThan(limit, Uint8Array.from(file).buffer)).toBe(isMore);
});

test('the size that a file states does not count', async () => {
  const file = withFalseSizes(await zip({ 'a.xml': xml(50_000) }));
  expect(await hasMoreXmlThan(limit, Uint8Array.from(file).buffer)).toBe(true);
});
