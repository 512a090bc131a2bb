import {
  Document,
  ImageRun,
  type INumberingOptions,
  LevelFormat,
  Packer,
  Paragraph,
  TextRun,
} from 'docx';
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

async function htmlOf(children: Paragraph[], numbering?: INumberingOptions): Promise<string> {
  const file = await Packer.toBlob(new Document({ numbering, sections: [{ children }] }));
  return (await wordTasks.toHtml({ file, missingPicture: '' })) ?? '';
}

test('text that Word hides is left out', async () => {
  const children = [
    new TextRun('Before '),
    new TextRun({ text: 'hidden', bold: true, vanish: true }),
    new TextRun({ text: 'after', bold: true }),
  ];
  expect(await htmlOf([new Paragraph({ children })])).toBe('<p>Before <strong>after</strong></p>');
});

test('a numbered list goes on counting below a paragraph, unless another starts there', async () => {
  const { BULLET, DECIMAL } = LevelFormat;
  const config = [
    { reference: 'steps', levels: [DECIMAL, DECIMAL] },
    { reference: 'points', levels: [BULLET, DECIMAL] },
  ].map(({ reference, levels }) => ({
    reference,
    levels: levels.map((format, level) => ({ level, format, text: `%${level + 1}.` })),
  }));
  const item = (text: string, level = 0, instance = 0, reference = 'steps') =>
    new Paragraph({ text, numbering: { reference, level, instance } });
  const point = (text: string, level = 0) => item(text, level, 0, 'points');
  const note = new Paragraph('Note');

  expect(
    await htmlOf([item('1'), item('1.1', 1), note, item('2'), item('2.1', 1), item('3')], {
      config,
    }),
  ).toBe(
    '<ol><li>1<ol><li>1.1</li></ol></li></ol><p>Note</p>' +
      '<ol start="2"><li>2<ol><li>2.1</li></ol></li><li>3</li></ol>',
  );
  expect(await htmlOf([item('1'), note, item('1', 0, 1), note, item('2', 0, 1)], { config })).toBe(
    '<ol><li>1</li></ol><p>Note</p><ol><li>1</li></ol><p>Note</p><ol start="2"><li>2</li></ol>',
  );
  expect(await htmlOf([point('A'), point('1', 1), point('B'), point('1', 1)], { config })).toBe(
    '<ul><li>A<ol><li>1</li></ol></li><li>B<ol><li>1</li></ol></li></ul>',
  );
});
