import JSZip from 'jszip';
import { expect, test } from 'vitest';
import { hasMoreXmlThan } from './unpacked-size';

const xml = (length: number) => `\ufeff\n<w:t>${'x'.repeat(length)}</w:t>`;
const png = new Uint8Array(5000).fill(7);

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
  ['short texts', { 'a.xml': xml(400), 'b.xml': xml(400) }, false],
  ['a large picture', { 'a.xml': xml(400), 'a.png': png }, false],
  ['one long text', { 'a.xml': xml(1000) }, true],
  ['texts that are long together', { 'a.xml': xml(600), 'b.xml': xml(600) }, true],
  ['a text with the name of a picture', { 'a.png': xml(1000) }, true],
])('%s: more than 1000 bytes of XML: %s', async (_name, parts, isMore) => {
  const file = await zip(parts);
  expect(await hasMoreXmlThan(1000, Uint8Array.from(file).buffer)).toBe(isMore);
});

test('the size that a file states does not count', async () => {
  const file = withFalseSizes(await zip({ 'a.xml': xml(50_000) }));
  expect(await hasMoreXmlThan(1000, Uint8Array.from(file).buffer)).toBe(true);
});
