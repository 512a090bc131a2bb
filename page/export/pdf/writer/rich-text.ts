/** Lays out a description in a column. */
import { BLACK, grey, hexToRgbArray } from '../../colors';
import type { Block, ListItem, Paragraph, Run, Table, TextRun } from '../../rich-text/blocks';
import { textOfBlocks, textOfRuns } from '../../rich-text/runs';
import { withoutTables } from '../../rich-text/tables';
import type { PdfContent } from '../content';
import { columnOf } from './draft';
import { decorateFirst, gap, LINE_TOP, type LinePlacement, lineRows, type Row } from './flow';
import { alignedLeft, CONTENT_END_Y, CONTENT_START_Y, fitInto, indent } from './geometry';
import type { Span, TextStyle } from './lines';
import type { Surface } from './surface';
import { layoutCells } from './table';

export interface RichTextOptions extends LinePlacement {
  readonly surface: Surface;
  readonly pictures: PdfContent['inlinePictures'];
  readonly baseFontSize: number;
}

const HEADING_SCALE = { 1: 1.5, 2: 1.25, 3: 1 };
/** Without it, the larger letters touch what stands above them. */
const HEADING_GAP = 4;
const LIST = { indent: 6, maxLevel: 8, markerOffset: 4, markerGap: 1, color: grey(100) };
const QUOTE = { indent: 3, barWidth: 1, color: grey(230) };
const CODE = { scale: 0.9, color: grey(50), background: grey(240) };
const CODE_BLOCK = { padding: 4, background: grey(245), tab: '    ' };
const TABLE_TEXT: Paragraph = { kind: 'paragraph', runs: [] };
const PICTURE = { maxHeight: 200, gap: 5, failureHeight: 10 };

export function layoutRichText(blocks: readonly Block[], outer: RichTextOptions): Row[] {
  const options = { ...outer, column: columnOf(textOfBlocks(blocks), outer.column) };
  return blocks.flatMap((block, index) => {
    if (block.kind === 'rule') return [];
    if (block.kind === 'preformatted') return layoutPreformatted(block.text, options);
    if (block.kind === 'table') return layoutTable(block, options);
    const rows = layoutParagraph(block, options);
    return block.headingLevel && index > 0
      ? [gap(HEADING_GAP), ...keepWithNext(rows, options)]
      : rows;
  });
}

/** A heading is never the last line of a page. */
function keepWithNext(rows: readonly Row[], { lineHeight }: RichTextOptions): Row[] {
  return rows.map((row) => ({ ...row, room: (row.room ?? row.advance) + lineHeight }));
}

function layoutParagraph(paragraph: Paragraph, outer: RichTextOptions): Row[] {
  const { listItem, isQuote } = paragraph;
  const listIndent = Math.min(listItem?.level ?? 0, LIST.maxLevel) * LIST.indent;
  // As on the screen, a list keeps its markers on the side where its description begins.
  const own = listItem ? outer.column : columnOf(textOfRuns(paragraph.runs), outer.column);
  const options = { ...outer, column: indent(own, listIndent) };
  const column = indent(options.column, isQuote ? QUOTE.indent : 0);
  let rows = layoutRuns(paragraph, { ...options, column });
  if (isQuote) rows = decorateFirst(rows, (y) => drawQuoteBar(y, options));
  if (listItem && !listItem.isContinuation) {
    // A marker goes along with a centred line, unless the bar of a quotation stands between them.
    const shift = isQuote ? 0 : rows[0]?.shift;
    rows = decorateFirst(rows, (y) => drawMarker(listItem, y, options, shift));
  }
  return rows;
}

/** A table with a row that is taller than a page is laid out as lines. */
function layoutTable(table: Table, options: RichTextOptions): Row[] {
  const rows = layoutCells(table, options, (runs, width) =>
    options.surface.breakLines(spansOf(runs, TABLE_TEXT, options.baseFontSize), width),
  );
  return rows ?? layoutRichText(withoutTables([table]), options);
}

function layoutRuns(paragraph: Paragraph, options: RichTextOptions): Row[] {
  const { surface, column, baseFontSize } = options;
  const rows: Row[] = [];
  let textRuns: Run[] = [];
  const endText = () => {
    const spans = spansOf(textRuns, paragraph, baseFontSize);
    const lines = surface.breakLines(spans, column.width, column.isRightToLeft);
    // Two line breaks draw as one.
    rows.push(
      ...lineRows(
        surface,
        lines.filter((line) => line.pieces.length),
        options,
      ),
    );
    textRuns = [];
  };
  for (const run of paragraph.runs) {
    if (run.kind === 'image') {
      endText();
      rows.push(pictureRow(run.src, options));
    } else textRuns.push(run);
  }
  endText();
  return rows;
}

/** White space collapses as in a browser, but a line feed by itself breaks the line. */
function spansOf(runs: readonly Run[], paragraph: Paragraph, baseFontSize: number): Span[] {
  const spans: Span[] = [];
  for (const run of runs) {
    const source: TextRun = run.kind === 'text' ? run : { kind: 'text', text: '\n' };
    const collapsed = source.text.replaceAll(/[ \t\r\n]+/g, (blank) =>
      blank === '\n' ? '\n' : ' ',
    );
    const followsBlank = /[ \n]$/.test(spans.at(-1)?.text ?? ' ');
    const text = followsBlank ? collapsed.replace(/^ /, '') : collapsed;
    if (text) spans.push({ text, style: styleOf(source, paragraph, baseFontSize) });
  }
  return spans;
}

function styleOf(run: TextRun, paragraph: Paragraph, baseFontSize: number): TextStyle {
  const { isBold, isItalic, isUnderline, isStrike, isCode, link } = run;
  const headingScale = paragraph.headingLevel ? HEADING_SCALE[paragraph.headingLevel] : 1;
  return {
    isBold,
    isItalic: isItalic || paragraph.isQuote,
    isMonospace: isCode,
    isUnderline: isUnderline && !link,
    isStrike,
    link,
    size: baseFontSize * headingScale * (isCode ? CODE.scale : 1),
    color: hexToRgbArray(run.color),
    ...(isCode && !isStrike && { color: CODE.color, background: CODE.background }),
  };
}

/** A marker hangs outside its column. */
function drawMarker(item: ListItem, y: number, options: RichTextOptions, shift = 0): void {
  const { surface, column, baseFontSize: size } = options;
  const number = column.isRightToLeft ? `.${item.counter}` : `${item.counter}.`;
  const text = item.type === 'ol' ? number : '•';
  for (const line of surface.breakLines([{ text, style: { size, color: LIST.color } }], Infinity)) {
    const offset = Math.max(LIST.markerOffset, line.width + LIST.markerGap);
    surface.drawLine(line, alignedLeft(indent(column, -offset), line.width) + shift, y);
  }
}

function drawQuoteBar(y: number, { surface, column, lineHeight: height }: RichTextOptions): void {
  const x = alignedLeft(column, QUOTE.barWidth);
  surface.fillRect({ x, y: y - LINE_TOP * height, width: QUOTE.barWidth, height }, QUOTE.color);
}

function pictureRow(src: string, options: RichTextOptions): Row {
  const { surface, column, baseFontSize: size } = options;
  const picture = options.pictures.get(src);
  if (!picture) {
    const span = { text: 'Error: could not load image', style: { size, color: BLACK } };
    const [row] = lineRows(surface, surface.breakLines([span], Infinity), options);
    return { advance: PICTURE.failureHeight + PICTURE.gap, draw: (y) => row?.draw(y) };
  }
  const { width, height } = fitInto(picture, column.width, PICTURE.maxHeight);
  const x = alignedLeft(column, width, 'center');
  return {
    room: height,
    advance: height + PICTURE.gap,
    draw: (y) => surface.drawPicture(picture, { x, y, width, height }),
  };
}

/** Each line draws its own strip of the background, so that a block can continue on the next page. */
function layoutPreformatted(source: string, options: RichTextOptions): Row[] {
  const { surface, column } = options;
  const { padding } = CODE_BLOCK;
  const style = { isMonospace: true, size: options.baseFontSize * CODE.scale, color: CODE.color };
  const text = source.replaceAll('\t', CODE_BLOCK.tab);
  const lines = surface.breakLines([{ text, style }], column.width - 2 * padding);
  const lineHeight = options.lineHeight * CODE.scale;
  const blockHeight = lines.length * lineHeight + 2 * padding;
  const fitsOnePage = blockHeight <= CONTENT_END_Y - CONTENT_START_Y;

  return lines.map((line, index) => {
    const above = index === 0 ? padding : 0;
    const isLast = index === lines.length - 1;
    const advance = above + lineHeight + (isLast ? padding : 0);
    return {
      advance,
      room: index === 0 && fitsOnePage ? blockHeight : advance,
      draw(y) {
        // Strips overlap, or viewers show hairlines between them.
        const height = advance + (isLast ? -0.5 : 0.2);
        const strip = { x: column.left, y: y - LINE_TOP * lineHeight, width: column.width, height };
        surface.fillRect(strip, CODE_BLOCK.background);
        surface.drawLine(line, column.left + padding, y + above);
      },
    };
  });
}
