/*
 * Converts a Word file built in memory and compares the resulting HTML. The file is packed first
 * and its declared picture type is swapped afterwards inside the zip, so `wordToHtml` meets types
 * that `ImageRun` is not asked to write.
 */
import { Document, ImageRun, Packer, Paragraph, TextRun } from 'docx';
import JSZip from 'jszip';
import { expect, test } from 'vitest';
import { brokenPicture, paint } from '#page/drawing/testing/pixels';
import { setLanguage } from '#page/ui/text/translation';
import { wordToHtml } from './convert';

/** A document with a PNG, and with a drawing that declares this type. */
async function documentWith(drawingType: string): Promise<Blob> {
  const transformation = { width: 20, height: 10 };
  const png = await (await paint(20, 10, 'red')).arrayBuffer();
  const drawing = await brokenPicture.arrayBuffer();
  const altText = { name: 'Sales', description: 'Sales per month' };
  const children = [
    new TextRun('Before '),
    new ImageRun({ type: 'png', data: png, transformation }),
    new ImageRun({ type: 'bmp', data: drawing, transformation, altText }),
    new TextRun(' after'),
  ];
  const document = new Document({ sections: [{ children: [new Paragraph({ children })] }] });
  const zip = await JSZip.loadAsync(await Packer.toArrayBuffer(document));
  const types = '[Content_Types].xml';
  const declared = (await zip.file(types)?.async('string')) ?? '';
  // Only the declaration changes: the drawing keeps its bytes and its file name, so the converter
  // can learn the new type from here alone.
  zip.file(types, declared.replace('image/bmp', drawingType));
  return zip.generateAsync({ type: 'blob' });
}

test.each(['image/x-emf', 'image/x-wmf', 'image/tiff'])(
  'a text stands in the place of a picture of the type %s, and other pictures stay',
  async (type) => {
    // The expected sentence is the English one.
    setLanguage('en');
    const html = await wordToHtml(await documentWith(type), AbortSignal.timeout(60_000));
    // The PNG's encoded bytes are cut out, which leaves `data:image/png;` in the expected `src`.
    expect(html.replace(/base64,[^"]+/, '')).toBe(
      '<p>Before <img src="data:image/png;">[Image not imported: the formats EMF, WMF and TIFF are not supported. Sales per month] after</p>',
    );
  },
);
