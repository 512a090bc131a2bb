/** Has the exporters write their files in a headless Chromium, for other programs to open. */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll } from 'vitest';
import type { Guide, GuideStep } from '#model/guide/guide';
import { openScript } from './script-page';

/**
 * Three formats share `html`, so an extension does not tell which exporter wrote a file.
 */
const EXTENSIONS = {
  pdf: 'pdf',
  docx: 'docx',
  pptx: 'pptx',
  html: 'html',
  tutorial: 'html',
  markdown: 'md',
  publication: 'html',
};

export const PORTRAIT_FRAME = 1;
export const BLURRED_FRAME = 2;
export const FLAT_FRAME = 5;
export const BROKEN_FRAME = 6;

interface Documents {
  exportAs: (format: string, guide?: Partial<Guide>, changes?: object) => string;
}

/** Call it at the top of a test file. Without a guide, `exportFile` writes the common test guide. */
export function setUpExports() {
  const folder = mkdtempSync(join(tmpdir(), 'veldo-documents-'));
  // Assigned only in `beforeAll`, so the returned functions work only once that hook has finished,
  // while `folder` is usable at once.
  let browser: Awaited<ReturnType<typeof openScript<Documents>>>;
  let fileCount = 0;
  beforeAll(async () => {
    browser = await openScript<Documents>('page/export/testing/documents.ts');
  });
  afterAll(async () => {
    // Still undefined if `openScript` failed; the folder must be removed even then.
    await browser?.close();
    rmSync(folder, { recursive: true });
  });
  return {
    folder,
    newPage: () => browser.page.context().newPage(),
    // Await it before the request starts. It covers only the exporters' own page, not those from
    // `newPage`, and a second request for the URL goes through.
    refuseOnce: (url: string) =>
      browser.page.route(url, (route) => route.fulfill({ status: 404 }), { times: 1 }),
    async exportFile(format: keyof typeof EXTENSIONS, guide?: Partial<Guide>, changes?: object) {
      // Counting up before the `await` keeps the names of parallel exports apart: `markdown`, then
      // `tutorial`, gives `1.md` and `2.html`.
      const file = join(folder, `${++fileCount}.${EXTENSIONS[format]}`);
      writeFileSync(file, await browser.script.exportAs(format, guide, changes), 'base64');
      return file;
    },
  };
}

export function step(title: string, fields: Partial<GuideStep> = {}): GuideStep {
  // The title doubles as the id, so steps with equal titles need their own `id` in `fields`, which
  // overrides the defaults.
  return { id: title, title, description: '', ...fields };
}
