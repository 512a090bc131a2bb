import { execFile } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { expect, test } from 'vitest';
import { BLURRED_FRAME, setUpExports, step } from '../support/exported-files';
import { poppler } from '../support/pdf';
import { readText } from '../support/read-text';

const run = promisify(execFile);
const { exportFile, folder } = setUpExports();

/** The page itself for a PDF, and the pictures inside any other file. */
async function picturesIn(file: string): Promise<(string | Buffer)[]> {
  const parts = mkdtempSync(join(folder, 'parts-'));
  const isDocument = /\.(docx|pptx)$/.test(file);
  if (file.endsWith('.pdf')) await poppler('pdftoppm', '-png', '-r', '200', file, join(parts, 'p'));
  else if (isDocument) await run('unzip', ['-j', file, '*/media/*', '-d', parts]);
  else
    return Array.from(
      readFileSync(file, 'utf8').matchAll(/data:image\/(?:png|jpeg);base64,([\w+/=]+)/g),
      ([, data = '']) => Buffer.from(data, 'base64'),
    );
  return readdirSync(parts).map((name) => join(parts, name));
}

// WordPress and the knowledge base get the pictures of the "publication".
test.each(['pdf', 'docx', 'pptx', 'html', 'tutorial', 'markdown', 'publication'] as const)(
  '%s: what is beside a blur can be read, and nothing under it',
  async (format) => {
    const steps = [step('Look', { frameIndex: BLURRED_FRAME })];
    const pictures = await picturesIn(await exportFile(format, { steps }, { logo: null }));
    const texts = [];
    for (const picture of pictures) texts.push(await readText(picture));
    const text = texts.join('\n');
    expect(text).toContain('of the current year');
    expect(text).not.toMatch(/4929|7761|0358/);
  },
);
