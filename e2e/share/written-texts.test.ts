/*
 * Writes random texts in the editor, exports them together as PDF, Word and Markdown, and compares
 * the lines of each file with those shown in the page. A fixed seed drives every choice, so a
 * failure can be repeated. Each document becomes one step, and its visible lines are collected as
 * the expected result while the editing goes on. The three exports are then reduced to plain lines
 * by the same function and compared with that list.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { GuideStep } from '#model/guide/guide';
import { step } from '../support/exported-files';
import { openScript } from '../support/script-page';

const DOCUMENTS = 25;
const ACTIONS = 12;
const BUTTONS = [
  'Bold',
  'Italic',
  'Strikethrough',
  'Quote',
  'Code block',
  'Bulleted list',
  'Numbered list',
  'Remove format',
];
/** As programs copy them. Each "#" becomes a word of its own. */
const COPIES = [
  '<div style="color: #d4d4d4; white-space: pre"><div><span>#</span> project</div><br><div>  # start</div></div>',
  '<p># <strong style="font-weight: bolder">#</strong></p><p><em># #</em></p>',
  '<ul><li>#</li><li>#<ol><li>#</li></ol></li></ul>',
  `<p class=MsoListParagraph style='mso-list:l0 level1 lfo1'><span style='mso-list:Ignore'>1.</span>#</p>`,
  '<h2>#</h2><pre># a\n  # b</pre>',
  '<blockquote><p>#</p><p>#</p></blockquote>',
];

interface Writing {
  open: (html: string) => void;
  press: (button: string) => void;
  paste: (data: Record<string, string>) => void;
  /**
   * Start and end are fractions between 0 and 1, not character positions.
   */
  select: (start: number, end: number) => void;
  read: () => { edited: string; shown: string; stored: string };
  exportAs: (format: string, guide: object) => string;
  textOfMarkdown: (markdown: string) => string;
}

/** Without the markers of lists, which are no text in a browser. */
function linesOf(text: string): string[] {
  // Spaces are collapsed and trimmed first, because the marker is looked for at the start of the
  // line: "  1.  word3" becomes "word3". Lines left empty, page numbers and the guide's own title
  // are dropped.
  return text
    .split('\n')
    .map((line) => line.replaceAll(/\s+/g, ' ').trim())
    .map((line) => line.replace(/^(•|\d+\.)( |$)/, ''))
    .filter((line) => line && !/Page \d+ of \d+$|^Title$/.test(line));
}

function textOfWord(file: string): string {
  const xml = execFileSync('unzip', ['-p', file, 'word/document.xml'], { encoding: 'utf8' });
  // Breaks and paragraph ends become newlines before the other tags go. In the opposite order all
  // lines would run together.
  return xml.replaceAll(/<w:br\/>|<\/w:p>/g, '\n').replaceAll(/<[^>]*>/g, '');
}

test('what is typed, pasted and formatted at random comes out line by line in PDF, Word and Markdown', async () => {
  let seed = 7;
  /** The same numbers in every run. */
  const random = () => (seed = (seed * 48_271) % 2_147_483_647) / 2_147_483_647;
  const oneOf = <T>(values: readonly T[]) => values[Math.floor(random() * values.length)] as T;
  let wordCount = 0;
  // Words never repeat, so a lost, doubled or misplaced line cannot pass for another.
  const word = () => `word${++wordCount}`;
  const folder = mkdtempSync(join(tmpdir(), 'veldo-written-'));
  const { script, page, close } = await openScript<Writing>('page/export/testing/writing.tsx');
  const actions = [
    () => page.keyboard.type(`${word()} `),
    () => page.keyboard.press('Enter'),
    () => script.paste({ 'text/html': oneOf(COPIES).replaceAll('#', word) }),
    () => script.press(oneOf(BUTTONS)),
    async () => {
      const [start = 0, end = 0] = [random(), random()].toSorted((a, b) => a - b);
      await script.select(start, end);
      await script.press(oneOf(BUTTONS));
      // Collapses the selection, so that the next typing or pasting does not replace the selected
      // text.
      await script.select(end, end);
    },
  ];
  try {
    const steps: GuideStep[] = [];
    const written: string[] = [];
    for (let index = 0; index < DOCUMENTS; index++) {
      await script.open('');
      for (let count = 0; count < ACTIONS; count++) await oneOf(actions)();
      const { edited, shown, stored } = await script.read();
      expect(linesOf(shown)).toEqual(linesOf(edited));
      const title = `Section ${index}`;
      steps.push(step(title, { description: stored }));
      written.push(title, ...linesOf(shown));
    }
    const exportFile = async (format: string) => {
      const file = join(folder, format);
      writeFileSync(file, await script.exportAs(format, { title: 'Title', steps }), 'base64');
      return file;
    };
    const sections = (text: string) => {
      const lines = linesOf(text);
      // The last occurrence skips earlier mentions of the heading, such as in an index. If it is
      // missing, the index of -1 leaves a single line and the comparison fails.
      return lines.slice(lines.lastIndexOf('Section 0'));
    };
    const pdf = execFileSync('pdftotext', ['-layout', await exportFile('pdf'), '-']).toString();
    expect(sections(pdf)).toEqual(written);
    expect(sections(textOfWord(await exportFile('docx')))).toEqual(written);
    const markdown = execFileSync('cat', [await exportFile('markdown')]).toString();
    expect(sections(await script.textOfMarkdown(markdown))).toEqual(written);
  } finally {
    await close();
    rmSync(folder, { recursive: true });
  }
});
