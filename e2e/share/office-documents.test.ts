import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { promisify } from 'node:util';
import { expect, test } from 'vitest';
import { BROKEN_FRAME, setUpExports, step } from '../support/exported-files';
import { pdfPages, pdfWords } from '../support/pdf';

const { exportFile, folder } = setUpExports();
const run = promisify(execFile);

const TITLES = [
  '1. Open the invoices',
  '1.1. Fill in the form',
  'Good to know',
  '2.1. The invoice is ready',
  '5. Print a copy',
  '5.1. Choose the printer',
  '5.2. Pick a tray',
  '7. Watch the training',
  '8. Read the handbook',
];

async function pagesInLibreOffice(file: string): Promise<string[]> {
  const profile = `-env:UserInstallation=${pathToFileURL(join(folder, 'profile')).href}`;
  await run('soffice', [profile, '--headless', '--convert-to', 'pdf', '--outdir', folder, file]);
  return pdfPages(file.replace(/\w+$/, 'pdf'));
}

async function part(file: string, name: string): Promise<string> {
  return (await run('unzip', ['-p', file, name], { maxBuffer: 64 << 20 })).stdout;
}

test('Word: LibreOffice shows every visible step, and each list counts from 1', async () => {
  const file = await exportFile('docx');
  const pages = await pagesInLibreOffice(file);
  const text = pages.slice(2).join('\n');
  expect(text.split('\n').filter((line) => TITLES.includes(line))).toEqual(TITLES);
  expect(text).not.toContain('Classified');
  expect(text).toContain('End of the handbook.');
  expect(text.match(/^\d+\. Co(llect|mpare)$/gm)?.join()).toBe(
    Array(24).fill('1. Collect,2. Compare').join(),
  );
  expect(pages[1]).toContain(`Page 2 of ${pages.length}`);

  const xml = await part(file, 'word/document.xml');
  const [index = ''] = /<w:sdt>.*<\/w:sdt>/.exec(xml) ?? [];
  expect(index).toMatch(/TOC \\h \\o &quot;2-3&quot;/);
  expect(xml.replace(index, '').match(/Open the invoices/g)).toHaveLength(1);
});

test('Word: only a step that may be taller than a page can break', async () => {
  const steps = [step('Short'), step('Long', { description: '<p>A line</p>'.repeat(60) })];
  const xml = await part(await exportFile('docx', { steps }), 'word/document.xml');
  const rows = xml.split('<w:tr>').slice(1);
  expect(rows.map((row) => row.includes('<w:cantSplit/>'))).toEqual([true, false]);
});

test('Word: a broken frame fails the export only if a visible step shows it', async () => {
  const broken = step('Broken', { frameIndex: BROKEN_FRAME });
  await exportFile('docx', { steps: [{ ...broken, hiddenFromExport: true }] });
  await expect(exportFile('docx', { steps: [broken] })).rejects.toThrow('Failed to load image');
});

test('Word: the index names the steps before a word processor has updated it', async () => {
  const steps = [step('Open the shop'), step('Choose a kettle', { isSubStep: true })];
  const file = await exportFile('docx', { steps, includeIndex: true });
  const [, index = ''] = await pagesInLibreOffice(file);
  expect(index).toMatch(/1\. Open the shop\s+1\.1\.? Choose a kettle/);
  const xml = await part(file, 'word/document.xml');
  const targets = Array.from(xml.matchAll(/<w:hyperlink[^>]* w:anchor="([^"]+)"/g), (m) => m[1]);
  expect(targets).toHaveLength(2);
  for (const name of targets)
    expect(xml).toMatch(new RegExp(`<w:bookmarkStart[^>]* w:name="${name}"`));
});

test.each(['docx', 'pdf'] as const)('%s: a long table keeps its columns', async (format) => {
  const note = 'A note that needs several lines. '.repeat(4);
  const rows = `<tr><td>Name</td><td><p>Price</p></td><td>${note}</td></tr>`.repeat(40);
  const table = `<table><tr><th colspan="3">All prices</th></tr>${rows}</table>`;
  const file = await exportFile(format, { steps: [step('Compare', { description: table })] });
  if (format === 'docx') await pagesInLibreOffice(file);
  const words = await pdfWords(file.replace(/\w+$/, 'pdf'));
  const edgesOf = (text: string) =>
    words.filter((word) => word.text === text).map(({ left }) => Math.round(left));
  const [names, prices, notes] = ['Name', 'Price', 'A'].map(edgesOf);
  expect([names, prices].map((edges) => edges?.length)).toEqual([40, 40]);
  for (const edges of [names, prices]) expect(new Set(edges).size).toBe(1);
  expect(Math.min(...(notes ?? []))).toBeGreaterThan((prices?.[0] ?? Infinity) + 8);
  expect(Math.max(...words.map((word) => word.right))).toBeLessThan(200);
});

test('PowerPoint: a slide for each visible step, and a total that counts embedded guides', async () => {
  const pages = await pagesInLibreOffice(await exportFile('pptx'));
  const lines = pages.slice(2).flatMap((page) => page.split('\n'));
  expect(lines.filter((line) => TITLES.includes(line))).toEqual(TITLES);
  expect(pages).toHaveLength(16);
  expect(pages[1]).toMatch(/6\. Guía no encontrada.*Page 2 of 16/s);
});

test('PowerPoint: sixty index entries get a size that fits', async () => {
  const steps = Array.from({ length: 60 }, (_, index) => step(`Entry ${index}`));
  const file = await exportFile('pptx', { steps, includeIndex: true });
  const xml = await part(file, 'ppt/slides/slide2.xml');
  const sizes = Array.from(
    xml.matchAll(/ sz="(\d+)"(?:(?!<a:t>| sz=).)*<a:t>\d+\. Entry/g),
    (m) => m[1],
  );
  expect(sizes).toEqual(Array(60).fill('900'));
});

test.each([
  ['docx', 'ar-SA'],
  ['docx', 'en-US'],
  ['pptx', 'ar-SA'],
] as const)(
  '%s in %s: Arabic runs from the right, and a Latin phrase in it keeps its order',
  async (format, language) => {
    const steps = [
      step('خطوة', { description: '<p>افتح Open File ثم Save الآن</p>', frameIndex: 0 }),
    ];
    const file = await exportFile(format, { language, steps });
    await pagesInLibreOffice(file);
    const words = await pdfWords(file.replace(/\w+$/, 'pdf'));
    const latin = words
      .filter(({ text }) => /^(Open|File|Save)$/.test(text))
      .toSorted((a, b) => a.left - b.left);
    expect(latin.map(({ text }) => text)).toEqual(['Save', 'Open', 'File']);
  },
);

test.each(['docx', 'pptx'] as const)('%s: control characters are dropped', async (format) => {
  const steps = [step('A\u0001 <&> B', { description: '<div>C&#2;D</div><div>E\u000bF</div>' })];
  const file = await exportFile(format, { title: 'T\u0008', steps });
  expect((await pagesInLibreOffice(file))[1]).toContain('1. A <&> B\nCD\nEF');
});
