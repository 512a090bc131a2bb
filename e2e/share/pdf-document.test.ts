import { beforeAll, describe, expect, test } from 'vitest';
import { DEFAULT_LAYOUT_SETTINGS } from '#model/account/layout';
import type { Guide, GuideStep } from '#model/guide/guide';
import { BROKEN_FRAME, PORTRAIT_FRAME, setUpExports } from '../support/exported-files';
import { pdfLinks, pdfPages, pdfPictures, pdfWords, poppler, textIn } from '../support/pdf';

const HEADER_RULE_Y = 13;
const FOOTER_RULE_Y = 282;
const PAGE_MARGIN = 15;

const { exportFile } = setUpExports();

const documentOf = (guide: Partial<Guide>) => exportFile('pdf', guide);

function oneStep(description: string, fields: Partial<GuideStep> = {}): Pick<Guide, 'steps'> {
  return { steps: [{ id: 'step', title: 'Step', description, ...fields }] };
}

/** Whatever leaves the margins or the paper, or lies on the rule of header or footer. */
async function misplaced(file: string) {
  const boxes = [...(await pdfWords(file)), ...(await pdfPictures(file))];
  return boxes.filter(({ page, left, top, right, bottom }) => {
    const crosses = (y: number) => page > 1 && top < y - 0.5 && bottom > y + 0.5;
    const isOutside = left < 8 || right > 202 || top < 0 || bottom > 297;
    return isOutside || crosses(HEADER_RULE_Y) || crosses(FOOTER_RULE_Y);
  });
}

describe('the test guide', () => {
  let file: string;
  let pages: string[];
  beforeAll(async () => {
    file = await exportFile('pdf');
    pages = await pdfPages(file);
  });

  test('has a cover, an index, every visible step, the history and page numbers', () => {
    expect(pages[0]).toMatch(/^Billing: send an invoice\nHow to prepare.*finish\.$/);
    expect(pages[1]?.split('\n').slice(1, -1)).toEqual([
      'Index',
      '1. Open the invoices',
      '1.1. Fill in the form',
      '1.2. Confirm on the phone',
      '2. Check the amount',
      '2.1. The invoice is ready',
      '3. Blurred secret',
      '4. Is anything missing?',
      '5. Print a copy',
      '5.1. Choose the printer',
      '5.1.1. Pick a tray',
      '7. Watch the training',
      '8. Read the handbook',
    ]);
    const text = pages.join('\n');
    expect(text).toContain('\nGood to know\n');
    expect(text).toContain('Region Rate\nNorth 21 %\n1. Collect\n• Orders\n• Receipts\n2. Compare');
    expect(text).toContain('End of the handbook.');
    expect(text).not.toContain('Classified');
    expect(text).toMatch(/Version 2, modified by: ana@example.org el \d/);
    expect(pages.at(-1)).toContain(`Page ${pages.length - 1} of ${pages.length - 1}`);
  });

  test('stays within its pages, in embedded fonts', async () => {
    expect(await misplaced(file)).toEqual([]);
    const fonts = await poppler('pdffonts', file);
    expect(fonts.match(/^Roboto .* yes +\w+ +yes/gm)).toHaveLength(3);
    expect(fonts).not.toMatch(/Times|Helvetica/);
  });

  test('each link of the index lands just above its own step, and the others cover what they link', async () => {
    const [words, links] = await Promise.all([pdfWords(file), pdfLinks(file)]);
    const jumps = links.flatMap(({ target, ...area }) => {
      if (!target) return [];
      const title = {
        page: target.page,
        left: 0,
        right: 210,
        top: target.y,
        bottom: target.y + 10,
      };
      return [{ from: textIn(words, area), to: textIn(words, title) }];
    });
    expect(jumps).toHaveLength(12);
    expect(jumps.map(({ to }) => to)).toEqual(jumps.map(({ from }) => from));
    expect(links.filter(({ url }) => url).map((link) => [link.url, textIn(words, link)])).toEqual([
      ['https://example.org/help?a=1&b=2', 'help pages'],
      ['https://www.youtube.com/watch?v=abcDEF12345', ''],
    ]);
  });
});

test('a long cover text, code block and address continue instead of being cut off', async () => {
  const numbered = (word: string) => Array.from({ length: 90 }, (_, index) => `${word}${index}`);
  const address = `https://example.org/${'segment/'.repeat(40)}end`;
  const file = await documentOf({
    title: 'A title that goes on. '.repeat(12),
    description: numbered('cover').join('<br>'),
    ...oneStep(`<pre>${numbered('code').join('\n')}</pre><p>${address}</p>`),
  });
  const lines = (await pdfPages(file)).join('\n').split('\n');
  expect(lines).toEqual(expect.arrayContaining([...numbered('cover'), ...numbered('code')]));
  expect(lines[lines.indexOf('1. Step') + 1]).toBe('code0');
  expect(lines.join('')).toContain(address);
  expect(await misplaced(file)).toEqual([]);
});

describe('a list on the cover', () => {
  /** The bullet and the word of its only item, from left to right. */
  async function printedItem(description: string, descriptionAlignment: string) {
    const coverPage = { ...DEFAULT_LAYOUT_SETTINGS.coverPage, descriptionAlignment };
    const layoutSettings = { ...DEFAULT_LAYOUT_SETTINGS, coverPage };
    const file = await exportFile('pdf', { description, steps: [] }, { layoutSettings });
    const [first, second] = (await pdfWords(file)).slice(-2).toSorted((a, b) => a.left - b.left);
    if (!first || !second) throw new Error('The item is missing.');
    return [first, second] as const;
  }

  test.each([
    ['center', 'Address', 0],
    ['right', 'Address', 0],
    ['left', 'عنوان', 1],
  ])('aligned %s, the bullet of "%s" stands beside it', async (alignment, text, bulletIndex) => {
    const item = await printedItem(`<ul><li>${text}</li></ul>`, alignment);
    expect(item[bulletIndex]?.text).toBe('•');
    const gap = item[1].left - item[0].right;
    expect(gap).toBeGreaterThan(0.5);
    expect(gap).toBeLessThan(5);
  });

  test('the bullet of a quotation stays outside its bar', async () => {
    const quotation = '<blockquote><ul><li>Address</li></ul></blockquote>';
    const [bullet] = await printedItem(quotation, 'center');
    expect(bullet.text).toBe('•');
    expect(bullet.right).toBeLessThan(PAGE_MARGIN);
  });
});

test('a tall picture at the end of a page moves to the next', async () => {
  // The text ends some 60 mm above the footer.
  const text = '<p>Line</p>'.repeat(30);
  const file = await documentOf(oneStep(text, { frameIndex: PORTRAIT_FRAME }));
  expect(await pdfPages(file)).toHaveLength(3);
  expect(await misplaced(file)).toEqual([]);
});

test('a long footer text leaves room for the page number', async () => {
  const { footer } = DEFAULT_LAYOUT_SETTINGS;
  const left = { ...footer.left, type: 'text', value: 'Internal use only. '.repeat(30) } as const;
  const layoutSettings = { ...DEFAULT_LAYOUT_SETTINGS, footer: { ...footer, left } };
  const file = await exportFile('pdf', undefined, { layoutSettings });
  expect((await pdfPages(file))[1]).toMatch(/ Page 1 of \d+\n.*…$/);
  expect(await misplaced(file)).toEqual([]);
});

test('a logo leaves the rules of header and footer free, and an SVG is sharp on the cover', async () => {
  const svg =
    '<svg xmlns="http://www.w3.org/2000/svg" width="90" height="60"><circle r="60"/></svg>';
  const { header, footer } = DEFAULT_LAYOUT_SETTINGS;
  const logo = { ...header.left, type: 'logo' } as const;
  const file = await exportFile('pdf', oneStep(''), {
    logo: `data:image/svg+xml;base64,${btoa(svg)}`,
    layoutSettings: {
      ...DEFAULT_LAYOUT_SETTINGS,
      header: { ...header, left: logo },
      footer: { ...footer, left: logo },
    },
  });
  const [cover, above, below] = await pdfPictures(file);
  expect(cover?.page).toBe(1);
  expect(above?.bottom).toBeLessThan(HEADER_RULE_Y - 0.5);
  expect(below?.top).toBeGreaterThan(FOOTER_RULE_Y + 0.5);
  expect(await poppler('pdfimages', '-list', '-l', '1', file)).toMatch(/image +1200 +800 /);
});

test('without steps: the cover alone, or with a page for the history', async () => {
  const entry = { version: 1, user: 'a@b.c', action: 'created', timestamp: '2026-01-01' } as const;
  const guide = { steps: [], includeIndex: true, history: [entry], language: 'eu-ES' };
  const [, history, ...others] = await pdfPages(await documentOf(guide));
  expect(history).toMatch(/Edizio-historia\nBertsioa 1, sortua[^]*Orrialdea 1 \/ 1$/);
  expect(others).toEqual([]);
  const bare = await documentOf({ ...guide, includeHistoryInExport: false });
  expect(await pdfPages(bare)).toEqual(['Print a page']);
});

test.each([
  ['ru-RU', 'Roboto', 'Откройте меню и нажмите. '],
  ['ja-JP', 'NotoSansJP', 'メニューを開いて、保存します。'],
  ['zh-CN', 'NotoSansSC', '打开菜单，然后点击保存。'],
  ['ko-KR', 'NotoSansKR', '메뉴를 열고 저장을 클릭하세요. '],
])('%s is set in %s, and fills its lines', async (language, font, sentence) => {
  const text = sentence.repeat(8).trim();
  const file = await documentOf({ language, ...oneStep(`<code>${text}</code>`, { title: text }) });
  const body = (await pdfPages(file))[1]?.replaceAll(/\s/g, '');
  expect(body).toContain(text.replaceAll(' ', '').repeat(2));
  expect(await poppler('pdffonts', file)).toContain(font);
  const words = await pdfWords(file);
  const firstLine = words.filter(({ page, top, bottom }) => page === 2 && top < 27 && bottom > 27);
  expect(Math.max(...firstLine.map(({ right }) => right))).toBeGreaterThan(165);
  expect(await misplaced(file)).toEqual([]);
});

test.each(['ar-SA', 'en-US'])(
  'Arabic runs from the right in a guide in %s, and Latin words in it keep their order',
  async (language) => {
    const file = await documentOf({
      language,
      ...oneStep('<p>افتح <b>Open File</b> ثم Save الآن</p>'),
    });
    const line = { page: 2, left: 0, right: 210, top: 33, bottom: 42 };
    const printed = textIn(await pdfWords(file), line);
    const letters = printed.replaceAll(/[^ -~]+/g, (word) =>
      Array.from(word).toReversed().join('').normalize('NFKC'),
    );
    expect(letters.split(' ')).toEqual(['الآن', 'Save', 'ثم', 'Open', 'File', 'افتح']);
  },
);

test('words of other scripts, rare characters and emoji are printed in an English guide', async () => {
  const text = 'Press 保存 or メニュー, then 저장. حفظ 👩🏽‍💻 ไทย';
  const file = await documentOf(oneStep(text, { title: 'Ready 🎉🎉' }));
  const [, page = ''] = await pdfPages(file);
  expect(page).toContain('Press 保存 or メニュー, then 저장.');
  // Arabic letters are stored in the order in which they are printed.
  expect(page.normalize('NFKC')).toMatch(/حفظ|ظفح/);
  const pictures = await pdfPictures(file);
  const glyphs = pictures.filter((picture) => picture.page === 2 && picture.top > HEADER_RULE_Y);
  // Two emoji in the title, then one with a skin tone and three Thai letters.
  expect(glyphs).toHaveLength(6);
});

test('keys and signs that the font lacks are spelt out', async () => {
  const file = await documentOf(oneStep('File ▸ Save → ⇧⌘S, ⌘+↵ or ⌥. ✓ ✕ ⋮'));
  expect((await pdfPages(file))[1]).toContain(
    'File > Save -> Shift+Cmd+S, Cmd+Enter or Option. √ × …',
  );
});

test('a broken frame fails the export; a broken picture in a description is only named', async () => {
  await expect(documentOf(oneStep('', { frameIndex: BROKEN_FRAME }))).rejects.toThrow(
    'Failed to load image for compression.',
  );
  const file = await documentOf(oneStep('Before<img src="data:image/png;base64,AAAA">After'));
  expect((await pdfPages(file))[1]).toContain('Before\nError: could not load image\nAfter');
});

describe('before any font has been read', () => {
  const fresh = setUpExports();

  test('a font that cannot be read is replaced, and tried again by the next export', async () => {
    await fresh.refuseOnce('**/Roboto_700*');
    const first = await fresh.exportFile('pdf', oneStep('Año'));
    expect((await pdfPages(first))[1]).toContain('Año');
    expect(await poppler('pdffonts', first)).toContain('Helvetica');
    expect(await poppler('pdffonts', await fresh.exportFile('pdf', {}))).toContain('Roboto');
  });
});
