/** Reads PDF files with programs that had no part in writing them. Lengths are millimetres from the top left. */
import { execFile } from 'node:child_process';
import { readFile } from 'node:fs/promises';
import { promisify } from 'node:util';

/**
 * A PDF point is 1/72 inch, and an inch is 25.4 mm.
 */
const MM_PER_POINT = 25.4 / 72;
/**
 * The height of upright A4. `pdfLinks` measures from it, so its vertical positions hold only for
 * pages of this height.
 */
const PAGE_HEIGHT = 297;

export interface PdfBox {
  /** From 1. */
  readonly page: number;
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

export interface PdfWord extends PdfBox {
  readonly text: string;
}

export interface PdfLink extends PdfBox {
  readonly url?: string;
  readonly target?: { readonly page: number; readonly y: number };
}

/**
 * Rejects if the program is missing, exits with an error, or prints more than 64 MiB.
 */
export async function poppler(program: string, ...args: string[]): Promise<string> {
  return (await promisify(execFile)(program, args, { maxBuffer: 64 << 20 })).stdout;
}

/** The text of each page, line by line as it is printed, with single blanks. */
export async function pdfPages(file: string): Promise<string[]> {
  const text = await poppler('pdftotext', '-layout', file, '-');
  // `pdftotext` ends every page with a form feed, so the last piece is not a page and is dropped.
  const pages = text.split('\f').slice(0, -1);
  return pages.map((page) =>
    page
      .replaceAll(/ *\n\s*/g, '\n')
      .replaceAll(/ +/g, ' ')
      .trim(),
  );
}

export async function pdfWords(file: string): Promise<PdfWord[]> {
  // Whatever precedes the first `<page ` is skipped, so index 0 is page 1.
  const [, ...pages] = (await poppler('pdftotext', '-bbox', file, '-')).split('<page ');
  const word = /xMin="(.*?)" yMin="(.*?)" xMax="(.*?)" yMax="(.*?)">(.*?)</g;
  return pages.flatMap((page, index) =>
    Array.from(page.matchAll(word), (match) => {
      const mm = (group: number) => Number(match[group]) * MM_PER_POINT;
      const text = match[5] ?? '';
      return { page: index + 1, left: mm(1), top: mm(2), right: mm(3), bottom: mm(4), text };
    }),
  );
}

export async function pdfPictures(file: string): Promise<PdfBox[]> {
  // Zoom 1 makes `pdftohtml` report positions in points, which the conversion to millimetres
  // relies on; its default scale is larger.
  const args = ['-xml', '-zoom', '1', '-stdout', file, file.replace(/\.pdf$/, '')];
  const [, ...pages] = (await poppler('pdftohtml', ...args)).split('<page ');
  const image = /<image top="(.*?)" left="(.*?)" width="(.*?)" height="(.*?)"/g;
  return pages.flatMap((page, index) =>
    Array.from(page.matchAll(image), (match) => {
      // Right and bottom must be added up, as the output has only sizes: left 72 and width 144
      // give 25.4 and 76.2 mm.
      const mm = (group: number) => Number(match[group]) * MM_PER_POINT;
      return {
        page: index + 1,
        top: mm(1),
        left: mm(2),
        right: mm(2) + mm(3),
        bottom: mm(1) + mm(4),
      };
    }),
  );
}

export async function pdfLinks(file: string): Promise<PdfLink[]> {
  const { getDocument } = await import('pdfjs-dist/legacy/build/pdf.mjs');
  const document = await getDocument({ data: new Uint8Array(await readFile(file)), verbosity: 0 })
    .promise;
  // PDF coordinates start at the bottom and grow upwards, so they are flipped: 72 points become
  // 297 - 25.4 = 271.6 mm from the top.
  const fromTop = (points: number) => PAGE_HEIGHT - points * MM_PER_POINT;
  const links: PdfLink[] = [];
  for (let page = 1; page <= document.numPages; page++) {
    for (const { rect, url, dest } of await (await document.getPage(page)).getAnnotations()) {
      const [left, bottom, right, top] = rect;
      // Links within the document have a `dest` array instead of a `url`. Its first item refers to
      // the page, which pdf.js counts from 0, and its fourth is read as the height to scroll to.
      links.push({
        page,
        left: left * MM_PER_POINT,
        right: right * MM_PER_POINT,
        top: fromTop(top),
        bottom: fromTop(bottom),
        url,
        target: dest && { page: (await document.getPageIndex(dest[0])) + 1, y: fromTop(dest[3]) },
      });
    }
  }
  await document.destroy();
  return links;
}

/** The words whose middle lies in the box, from left to right. */
export function textIn(words: readonly PdfWord[], box: PdfBox): string {
  // Testing the middle lets a word stick out of the box slightly and still count. A middle exactly
  // on an edge is outside.
  const isInside = (word: PdfWord) => {
    const [x, y] = [(word.left + word.right) / 2, (word.top + word.bottom) / 2];
    return word.page === box.page && x > box.left && x < box.right && y > box.top && y < box.bottom;
  };
  // Only the left edge decides the order, so a box over several lines would mix their words.
  const found = words.filter(isInside).toSorted((a, b) => a.left - b.left);
  return found.map((word) => word.text).join(' ');
}
