/*
 * Exports guides that mix Arabic and Latin words, turns each result into a PDF and checks the
 * order in which two Latin words are printed. Word positions in the PDF reveal the direction of a
 * line, whatever the format it came from. Office files go through LibreOffice and web pages
 * through a browser, and the resulting PDFs are all read in the same way.
 */
import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { promisify } from 'node:util';
import { describe, expect, test } from 'vitest';
import { setUpExports, step } from '../support/exported-files';
import { pdfWords } from '../support/pdf';

const { exportFile, folder, newPage } = setUpExports();

/** For each printed line, its two Latin words from left to right. */
async function latinWords(pdf: string): Promise<string[]> {
  const words = await pdfWords(pdf);
  const saves = words.filter(({ text }) => text === 'Save');
  return words
    .filter(({ text }) => text === 'Open')
    .map(({ page, top, left }) => {
      // Words belong to one line if they share a page and their tops differ by less than 1. An
      // "Open" without a partner is returned alone, which matches neither expected order and fails
      // the test.
      const save = saves.find((word) => word.page === page && Math.abs(word.top - top) < 1);
      if (!save) return 'Open';
      return left < save.left ? 'Open Save' : 'Save Open';
    });
}

async function printInLibreOffice(file: string): Promise<string> {
  // A profile of its own keeps the conversion apart from a LibreOffice that is already running
  // under the user's profile.
  const profile = `-env:UserInstallation=${pathToFileURL(join(folder, 'profile')).href}`;
  const command = [profile, '--headless', '--convert-to', 'pdf', '--outdir', folder, file];
  await promisify(execFile)('soffice', command);
  // LibreOffice keeps the base name in the output folder, so just the extension changes, as from
  // "a.docx" to "a.pdf".
  return file.replace(/\w+$/, 'pdf');
}

async function printInBrowser(file: string, button = ''): Promise<string> {
  const page = await newPage();
  await page.goto(pathToFileURL(file).href);
  if (button) await page.click(button);
  // What slides in is invisible at first.
  await page.evaluate(async () => {
    const animations = document.getAnimations();
    // Endless animations are left out because their "finished" promise would never resolve.
    const ending = animations.filter(({ effect }) => effect?.getTiming().iterations === 1);
    await Promise.all(ending.map(({ finished }) => finished));
  });
  // The selector is part of the name, so the tutorial's two printouts do not overwrite each other.
  const path = `${file}${button}.pdf`;
  await page.pdf({ path });
  await page.close();
  return path;
}

const print = {
  pdf: async (file: string) => [file],
  docx: async (file: string) => [await printInLibreOffice(file)],
  pptx: async (file: string) => [await printInLibreOffice(file)],
  html: async (file: string) => [await printInBrowser(file)],
  tutorial: async (file: string) => [
    await printInBrowser(file),
    await printInBrowser(file, '#start'),
  ],
};

// Each text runs against the direction of the guide's language. The first begins with an Arabic
// word and so runs from right to left, which puts "Open" to the right of "Save" even in an English
// guide.
describe.each([
  { language: 'en-US', text: 'افتح Open ثم Save', printed: 'Save Open' },
  { language: 'ar-SA', text: 'Open حفظ Save', printed: 'Open Save' },
])('in a guide in $language', ({ language, text, printed }) => {
  test.each([
    // Title and description on the cover, header, index, and both texts of the step.
    ['pdf', 6],
    ['docx', 6],
    ['pptx', 6],
    ['html', 5],
    ['tutorial', 4],
  ] as const)('%s: titles and descriptions run in their own direction', async (format, places) => {
    const description = `<p>${text}</p>`;
    const guide = { title: text, description, language, includeIndex: true };
    const file = await exportFile(format, { ...guide, steps: [step(text, { description })] });
    const lines = (await Promise.all((await print[format](file)).map(latinWords))).flat();
    expect(new Set(lines)).toEqual(new Set([printed]));
    // A minimum, since a header may repeat on several pages. Without it, a place that lost its
    // text would go unnoticed.
    expect(lines.length).toBeGreaterThanOrEqual(places);
  });
});
