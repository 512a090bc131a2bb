import { mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { sampleTemplate } from '#page/export/testing/sample-template';
import { startScriptedAi } from '#standin/ai/service';
import { recordedSteps, startSignedIn } from '../support/fixture';
import { pdfPages, pdfPictures, poppler } from '../support/pdf';

test('a PDF asks for its folder once; a guide file always asks where to go', async () => {
  const ai = await startScriptedAi();
  onTestFinished(ai.close);
  const { program, page, person, openGuide } = await startSignedIn({
    env: ai.env,
    guides: [
      {
        title: 'Invoices',
        language: 'en-GB',
        steps: [...recordedSteps(2), { title: 'Careful', stepType: 'warning' }],
      },
    ],
  });
  const press = (name: string) => program.click(page.getByRole('button', { name, exact: true }));
  const folder = join(program.userData, 'exports');
  const pdf = join(folder, 'Invoices.pdf');
  mkdirSync(folder);
  const { header } = sampleTemplate('');
  const left = { ...header.left, type: 'text', value: 'Firm Ltd' } as const;
  await person.addTemplate(sampleTemplate('Letterhead', { header: { ...header, left } }));
  await openGuide('Invoices');

  await press('Export');
  await program.click(page.getByRole('button', { name: /^Default Active/ }));
  await program.click(page.getByRole('menuitemcheckbox', { name: 'Letterhead' }));
  await program.click(page.getByRole('button', { name: 'Pin', exact: true }).first());
  await program.click(page.locator('#tutorial-export-pdf'));
  await (await program.dialog()).answer(folder);
  await expect.poll(() => program.opened()).toEqual([pdf]);
  expect((await pdfPages(pdf))[1]).toMatch(/^Firm Ltd Invoices\n1\. Step 1\nClick button 1\./);
  expect(await poppler('pdffonts', pdf)).toContain('Roboto');
  const pictures = await pdfPictures(pdf);
  expect(pictures, 'two screenshots and an icon').toHaveLength(3);

  rmSync(pdf);
  await press('PDF');
  await expect.poll(() => program.opened()).toEqual([pdf, pdf]);

  await press('Export');
  await program.click(page.locator('button.select', { hasText: 'English (UK)' }));
  await program.click(page.getByRole('menuitemcheckbox', { name: 'Français' }));
  await press('VELD');
  const guideFile = join(folder, 'translated.veld');
  await (await program.dialog()).answer(guideFile);
  await expect.poll(() => program.output).toMatch(/Download completed: .*\.veld/);
  expect(JSON.parse(readFileSync(guideFile, 'utf8')).guides).toMatchObject([{ language: 'fr-FR' }]);
  expect(ai.requests).toMatchObject([{ action: 'translateGuide' }]);
  expect(await program.opened()).toHaveLength(2);
});

test('the tutorial keeps its settings when cancelled, and office files are written', async () => {
  const { program, page, openGuide } = await startSignedIn({
    guides: [{ title: 'Invoices', language: 'en-GB', steps: recordedSteps(2) }],
  });
  const press = (name: string) => program.click(page.getByRole('button', { name, exact: true }));
  const choose = async (format: string) => {
    await press('Export');
    await program.click(page.locator(`#tutorial-export-${format}`));
  };
  const folder = join(program.userData, 'exports');
  const [docx, pptx, tutorial] = ['.docx', '.pptx', '_tutorial.html'].map((ending) =>
    join(folder, `Invoices${ending}`),
  );
  mkdirSync(folder);
  await openGuide('Invoices');

  await choose('docx');
  await (await program.dialog()).answer(folder);
  await expect.poll(() => program.opened()).toEqual([docx]);
  await choose('pptx');
  await expect.poll(() => program.opened()).toEqual([docx, pptx]);

  await choose('tutorial');
  await program.click(page.getByRole('switch', { name: 'Action button' }));
  await page.getByPlaceholder('Button text...').fill('Read on');
  await press('Cancel');
  await choose('tutorial');
  await press('Export Tutorial');
  await expect.poll(() => program.opened()).toEqual([docx, pptx, tutorial]);
  expect(readFileSync(tutorial ?? '', 'utf8')).toMatch(/<body class="light">.*>Read on<\/a>/s);
});
