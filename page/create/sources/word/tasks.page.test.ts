import { Document, ImageRun, Packer, Paragraph } from 'docx';
import { expect, test } from 'vitest';
import { wordTasks } from './tasks';

/** A document that stores one picture, and shows it this often. */
function withPictures(count: number): Promise<Blob> {
  const picture = new ImageRun({
    type: 'png',
    data: new Uint8Array(3000),
    transformation: { width: 10, height: 10 },
  });
  const children = Array.from({ length: count }, () => new Paragraph({ children: [picture] }));
  return Packer.toBlob(new Document({ sections: [{ children }] }));
}

test('a document is refused for the pictures that it shows, not for those that it stores', async () => {
  const limit = 10_000;
  expect(
    await wordTasks.toHtml({ file: await withPictures(2), missingPicture: '' }, limit),
  ).toContain('data:image/png;base64,');
  expect(
    await wordTasks.toHtml({ file: await withPictures(4), missingPicture: '' }, limit),
  ).toBeUndefined();
});
