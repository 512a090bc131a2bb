import { dirname } from 'node:path';
import type { TextItem } from 'pdfjs-dist/types/src/display/api';

/** A line that starts more than this many font heights below the previous one starts a paragraph. */
const PARAGRAPH_GAP = 1.7;

/** Word's bullets come from symbol fonts, whose codes are boxes in any other font. */
const SYMBOL_AT_START = /^[\uf000-\uf0ff]/gm;

/** Returns the paragraphs in the text layer of each page. Their lines are separated by "\n". */
export async function readPdfText(base64: string): Promise<string[][]> {
  const { getDocument, VerbosityLevel } = await import('pdfjs-dist/legacy/build/pdf.mjs');
  const loading = getDocument({
    data: new Uint8Array(Buffer.from(base64, 'base64')),
    // Chinese, Japanese and Korean text cannot be decoded without these tables.
    cMapUrl: `${dirname(require.resolve('pdfjs-dist/package.json'))}/cmaps/`,
    isEvalSupported: false,
    verbosity: VerbosityLevel.ERRORS,
  });
  try {
    const pdf = await loading.promise;
    const pages: string[][] = [];
    for (let number = 1; number <= pdf.numPages; number++) {
      const { items } = await (await pdf.getPage(number)).getTextContent();
      pages.push(toParagraphs(items.filter((item) => 'str' in item)));
    }
    return pages;
  } finally {
    await loading.destroy();
  }
}

function toParagraphs(items: readonly TextItem[]): string[] {
  let text = '';
  let previous: TextItem | undefined;
  for (const item of items) {
    if (item.str.trim()) {
      const gap = previous ? Math.abs(baseline(previous) - baseline(item)) : 0;
      if (text.endsWith('\n') && gap > PARAGRAPH_GAP * item.height) text += '\n';
      previous = item;
    }
    text += item.hasEOL ? `${item.str}\n` : item.str;
  }
  return text
    .replaceAll(SYMBOL_AT_START, '•')
    .split(/\n{2,}/)
    .map((paragraph) => paragraph.trim())
    .filter(Boolean);
}

function baseline({ transform }: TextItem): number {
  return Number(transform[5]);
}
