import { mkdirSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { startSignedIn } from '../support/fixture';
import { imageEditorOf } from '../support/image-editor';
import { openKnowledgeBase } from '../support/knowledge-base';
import { poppler } from '../support/pdf';
import { readText } from '../support/read-text';
import { screenshotsOfScrolledPage } from '../support/screenshots';

const size = { width: 1920, height: 1080 };
const count = 8;
/** The same name in three rows, which are equal in the matcher's reduced pictures, too. */
const person = [880, 944, 1008].map((y) => ({ text: 'Margaret Okafor', x: 400, y }));
const place = { text: 'Wellington Harbour', x: 1200, y: 900 };

const html = `<body style="font: 28px sans-serif; height: 3000px"><h1>Invoices</h1>
  ${[...person, place].map(({ text, x, y }) => `<p style="position: absolute; left: ${x}px; top: ${y}px; margin: 0">${text}</p>`).join('')}`;

test('what is exported or published during auto-blur has the name blurred in every picture', async () => {
  const scrollTops = Array.from({ length: count }, (_, index) => 40 * index);
  const pictures = await screenshotsOfScrolledPage(html, scrollTops, size);
  const signedIn = await startSignedIn({
    user: { role: 'admin' },
    guides: [{ title: 'Invoices', steps: pictures.map((picture) => ({ title: 'Go', picture })) }],
  });
  const { program, page, openGuide } = signedIn;
  const kb = await openKnowledgeBase(page, signedIn.person);
  onTestFinished(kb.close);
  const press = (label: string) =>
    program.click(page.getByRole('button', { name: label, exact: true }).last());
  const blurEverywhere = async (...texts: (typeof place)[]) => {
    await program.click(page.getByRole('button', { name: 'Edit image' }).first());
    const editor = await imageEditorOf(program, page, size);
    for (const { x, y } of texts) {
      await editor.press('Blur');
      await editor.drag([x - 15, y - 10], [x + 275, y + 45]);
      await editor.press('Sí');
    }
    await editor.press('Save');
    await editor.closed();
  };
  const exportPdf = async () => {
    await press('Export');
    await program.click(page.locator('#tutorial-export-pdf'));
  };
  const folder = join(program.userData, 'exports');
  mkdirSync(folder);
  await openGuide('Invoices');
  // The first export asks for its folder, which would give auto-blur time.
  await exportPdf();
  await (await program.dialog()).answer(folder);
  await expect.poll(() => program.opened(), { timeout: 60_000 }).toHaveLength(1);

  await blurEverywhere(...person);
  await exportPdf();
  await expect.poll(() => program.opened(), { timeout: 120_000 }).toHaveLength(2);
  await poppler('pdfimages', '-j', join(folder, 'Invoices.pdf'), join(folder, 'picture'));
  const exported = readdirSync(folder).filter((file) => file.endsWith('.jpg'));
  const inPdf = await readAll(exported.map((file) => join(folder, file)));
  expect(inPdf.filter((text) => text.includes('Wellington'))).toHaveLength(count);
  expect(inPdf.filter((text) => /Margaret|Okafor/.test(text))).toEqual([]);

  await blurEverywhere(place);
  await press('Publish');
  await program.click(page.getByRole('menuitem', { name: 'Knowledge Base' }));
  await page.getByLabel('Categoría', { exact: true }).waitFor({ timeout: 60_000 });
  await press('Publish');
  await expect.poll(() => kb.entry('guide_1'), { timeout: 60_000 }).toBeDefined();
  const { htmlContent = '' } = (await kb.entry('guide_1')) ?? {};
  const uploaded = Array.from(htmlContent.matchAll(/<img src="([^"]+)"/g), async ([, url = '']) =>
    Buffer.from(await (await fetch(url)).arrayBuffer()),
  );
  const published = await readAll(await Promise.all(uploaded));
  expect(published).toHaveLength(count);
  expect(published[0]).toContain('Invoices');
  expect(published.filter((text) => /Wellington|Harbour|Margaret/.test(text))).toEqual([]);
});

async function readAll(pictures: readonly (string | Buffer)[]): Promise<string[]> {
  const texts = [];
  for (const picture of pictures) texts.push(await readText(picture));
  return texts;
}
