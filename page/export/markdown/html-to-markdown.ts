import type {
  Block,
  ListItem,
  Paragraph,
  Run,
  Table,
  TableCell,
  TextRun,
} from '../rich-text/blocks';
import { readBlocks } from '../rich-text/read-blocks';
import { textOfRuns, visibleRuns } from '../rich-text/runs';
import { escapeAddress, escapeLabel, escapeText } from './escape';

/** Without the two blanks, most converters would join the lines. */
const LINE_BREAK = '  \n';
/** From the outermost to the innermost. */
const MARKS = ['link', 'isBold', 'isItalic', 'isStrike'] as const;
const DELIMITERS = { isBold: '**', isItalic: '*', isStrike: '~~' };
const TAGS = { isBold: 'strong', isItalic: 'em', isStrike: 'del' };

/** Markdown has no underline and no colours, and pictures in descriptions are left out. */
export function htmlToMarkdown(html: string | undefined): string {
  const markerWidths: number[] = [];
  let markdown = '';
  let previous: Block | undefined;
  for (const block of readBlocks(html ?? '')) {
    const text = blockText(block, markerWidths);
    if (!text) continue;
    markdown += previous ? separator(previous, block) + text : text;
    previous = block;
  }
  return markdown;
}

export function prefixLines(text: string, prefix: string): string {
  return prefix + text.replaceAll('\n', `\n${prefix}`);
}

/** @param markerWidths of the list items that are open, by level; updated here */
function blockText(block: Block, markerWidths: number[]): string {
  if (block.kind !== 'paragraph' || !block.listItem) markerWidths.length = 0;
  if (block.kind === 'rule') return '';
  if (block.kind === 'table') return tableText(block);
  if (block.kind === 'preformatted') {
    const fence = backticksAround(block.text, 3);
    return `${fence}\n${block.text}\n${fence}`;
  }
  const runs = visibleRuns(block.runs.filter((run) => run.kind !== 'image'));
  let text = inline(runs, MARKS).trim();
  if (!text) return '';
  if (block.headingLevel) {
    text = `${'#'.repeat(block.headingLevel)} ${text.replaceAll(LINE_BREAK, ' ')}`;
  }
  if (block.listItem) text = listItemText(text, block.listItem, markerWidths);
  return block.isQuote ? prefixLines(text, '> ') : text;
}

/** The first row becomes the head, which Markdown demands. */
function tableText({ rows }: Table): string {
  const [head = '', ...others] = rows.map((row) => `|${row.map(cellText).join('')}`);
  const columnCount = rows[0]?.reduce((sum, { span }) => sum + span, 0) ?? 0;
  return [head, `|${' --- |'.repeat(columnCount)}`, ...others].join('\n');
}

function cellText({ runs, span }: TableCell): string {
  const text = inline(visibleRuns(runs), MARKS).trim();
  const inOneLine = text.replaceAll(LINE_BREAK, '<br>').replaceAll('|', String.raw`\|`);
  return ` ${inOneLine} |${' |'.repeat(span - 1)}`;
}

function listItemText(text: string, item: ListItem, markerWidths: number[]): string {
  const marker = item.type === 'ol' ? `${item.counter}. ` : '* ';
  markerWidths.length = item.level;
  const indent = ' '.repeat(markerWidths.reduce((sum, width) => sum + width, 0));
  markerWidths.push(marker.length);
  const indented = prefixLines(text, ' '.repeat(marker.length));
  return prefixLines(item.isContinuation ? indented : marker + indented.trimStart(), indent);
}

function separator(before: Block, after: Block): string {
  if (before.kind !== 'paragraph' || after.kind !== 'paragraph') return '\n\n';
  if (before.isQuote !== after.isQuote) return '\n\n';
  if (continuesList(before, after)) return '\n';
  return after.isQuote ? '\n>\n' : '\n\n';
}

function continuesList({ listItem: before }: Paragraph, { listItem: after }: Paragraph): boolean {
  if (!before || !after || after.isContinuation) return false;
  return after.level > 0 || after.counter > 1;
}

/** Groups neighbours that share a mark, so that "**a** **b**" is not written where "**a b**" is meant. */
function inline(
  runs: readonly Run[],
  marks: readonly (typeof MARKS)[number][],
  isLabel = false,
): string {
  const [mark, ...innerMarks] = marks;
  if (!mark) {
    const escape = isLabel ? escapeLabel : escapeText;
    return groupBy(runs, 'isCode')
      .map(({ value, members }) => {
        const text = textOfRuns(members);
        return value ? codeSpan(text) : escape(text).replaceAll('\n', LINE_BREAK);
      })
      .join('');
  }
  const groups = groupBy(runs, mark).map(({ value, members }) => ({
    value,
    content: inline(members, innerMarks, isLabel || (mark === 'link' && Boolean(value))),
  }));
  return groups
    .map(({ value, content }, index) => {
      if (!value) return content;
      if (mark === 'link') return wrap(content, '[', `](${escapeAddress(String(value))})`);
      const isReadable =
        canDelimit(mark, groups[index - 1]?.content.at(-1), content.at(0)) &&
        canDelimit(mark, groups[index + 1]?.content.at(0), content.at(-1));
      if (isReadable) return wrap(content, DELIMITERS[mark], DELIMITERS[mark]);
      return wrap(content, `<${TAGS[mark]}>`, `</${TAGS[mark]}>`);
    })
    .join('');
}

/**
 * Whether a converter recognises a delimiter between two characters. In "**「保存」**を" it sees asterisks, and many do so
 * around a part of a word in italics.
 */
function canDelimit(mark: keyof typeof DELIMITERS, outside = ' ', inside = ' '): boolean {
  const isLetter = (character: string) => /[\p{L}\p{N}]/u.test(character);
  return !isLetter(outside) || (isLetter(inside) && mark !== 'isItalic') || inside === ' ';
}

function groupBy(runs: readonly Run[], key: keyof TextRun) {
  const groups: { value: string | boolean | undefined; members: Run[] }[] = [];
  for (const run of runs) {
    const value = run.kind === 'text' ? run[key] : undefined;
    const last = groups.at(-1);
    if (last && last.value === value) last.members.push(run);
    else groups.push({ value, members: [run] });
  }
  return groups;
}

/** Blanks stay outside: "**Save **" is not bold. */
export function wrap(content: string, opening: string, closing: string): string {
  const core = content.trim();
  return core ? content.replace(core, () => opening + core + closing) : content;
}

function codeSpan(code: string): string {
  const backticks = backticksAround(code, 1);
  const padding = backticks.length > 1 ? ' ' : '';
  return backticks + padding + code + padding + backticks;
}

/** More backticks than the code has in a row, so that it cannot close them. */
function backticksAround(code: string, minimum: number): string {
  const longest = (code.match(/`+/g) ?? []).reduce((max, row) => Math.max(max, row.length), 0);
  return '`'.repeat(Math.max(minimum, longest + 1));
}
