/** Descriptions as Word paragraphs. */
import {
  ExternalHyperlink,
  type IParagraphOptions,
  Paragraph,
  type ParagraphChild,
  ShadingType,
  Tab,
  type Table,
  TextRun,
} from 'docx';
import { hexDigits } from '../../colors';
import type * as Rich from '../../rich-text/blocks';
import { isBlank, textOfBlocks, textOfRuns, visibleRuns } from '../../rich-text/runs';
import type { DocxContent } from '../content';
import { directionIn, paragraphDirection, textRuns } from './direction';
import { gap, image, type Placement } from './elements';
import { INDENT, inlinePictureSize, listIndent } from './geometry';
import type { Lists } from './lists';
import { CODE_FONT, PARAGRAPH_GAP } from './styles';
import { descriptionTable } from './table';

const LINK_COLOR = '0563C1';
const CODE_FILL = 'F1F1F1';

/** What all parts of one document share while it is written. */
export interface Writing extends DocxContent {
  /**
   * Spreading a `Writing` copies the reference, so narrowed copies still count in the same lists,
   * and `writeDocx` finds the definitions of them all at the end.
   */
  readonly lists: Lists;
}

/**
 * A blank description gives an empty array. `stepBlock` relies on that to decide whether a gap is
 * needed before the picture.
 */
export function descriptionParagraphs(
  blocks: readonly Rich.Block[],
  placement: Placement,
  document: Writing,
): (Paragraph | Table)[] {
  const { indent, alignment } = placement;
  if (isBlank(blocks)) return [];
  // The direction is settled in stages: here from the whole description, then in `textOptions` or
  // `cellParagraph` from the single paragraph, with this result as its context.
  const writing = { ...document, ...directionIn(textOfBlocks(blocks), document) };
  return blocks.flatMap((block) => {
    // Rules are dropped, and the height estimate counts them as 0 to match.
    if (block.kind === 'rule') return [];
    if (block.kind === 'table') {
      return [
        descriptionTable(block, placement, writing, (runs) => cellParagraph(runs, writing)),
        gap(PARAGRAPH_GAP),
      ];
    }
    const options =
      block.kind === 'preformatted'
        ? { style: 'SourceCode', indent: { left: indent }, children: codeLines(block.text) }
        : textOptions(block, indent, writing);
    return new Paragraph({ ...options, alignment, keepLines: true });
  });
}

/**
 * Call it once per block and in document order, since `paragraphFormat` may advance the list
 * numbering.
 */
function textOptions(block: Rich.Paragraph, indent: number, writing: Writing): IParagraphOptions {
  const own = { ...writing, ...directionIn(textOfRuns(block.runs), writing) };
  return {
    ...paragraphDirection(own),
    ...paragraphFormat(block, indent, writing.lists),
    children: visibleRuns(block.runs).flatMap((run) => childOf(run, own)),
  };
}

function cellParagraph(runs: readonly Rich.Run[], writing: Writing): Paragraph {
  const own = { ...writing, ...directionIn(textOfRuns(runs), writing) };
  return new Paragraph({
    ...paragraphDirection(own),
    children: visibleRuns(runs).flatMap((run) => childOf(run, own)),
  });
}

function paragraphFormat(block: Rich.Paragraph, indent: number, lists: Lists): IParagraphOptions {
  const { listItem, headingLevel, isQuote } = block;
  const style = isQuote ? 'IntenseQuote' : undefined;
  // A list item takes precedence over a heading, so a heading inside a list is written as an item.
  if (listItem) {
    // A continuation gets the left indent of its item's text but no number, and leaves the
    // counters alone. In a step at level 1, an item at level 1 has its text at 720 + 1080 = 1800
    // twips either way.
    const place = listItem.isContinuation
      ? { indent: { left: indent + listIndent(listItem.level) } }
      : { numbering: lists.numberingOf(listItem, indent) };
    return { ...place, style, spacing: { after: PARAGRAPH_GAP / 2 } };
  }
  if (headingLevel) return { heading: `Heading${headingLevel}`, indent: { left: indent } };
  // An indent set on the paragraph replaces the one of the quote style instead of adding to it, so
  // `INDENT` is added here: a quote in a step at 720 twips stands at 1440.
  const left = isQuote ? indent + INDENT : indent;
  return { style, indent: { left }, spacing: { after: PARAGRAPH_GAP } };
}

function codeLines(code: string): TextRun[] {
  return code.split('\n').map((line, index) => {
    // The group in the pattern keeps the tabs among the parts: "a", a tab and "b" come out as
    // three children, with the tab as an element of its own.
    const children = line.split(/(\t)/).map((part) => (part === '\t' ? new Tab() : part));
    return new TextRun({ children, font: CODE_FONT, break: index > 0 ? 1 : undefined });
  });
}

function childOf(run: Rich.Run, writing: Writing): ParagraphChild[] {
  if (run.kind === 'break') return [new TextRun({ break: 1 })];
  if (run.kind === 'image') {
    // An image without a loaded picture is left out, and the text around it stays.
    const picture = writing.inlinePictures.get(run.src);
    return picture ? [image(picture, inlinePictureSize(picture))] : [];
  }
  // Word calls a file corrupt if a link in it is no valid address.
  const link = run.link && URL.parse(run.link)?.href;
  // If the address could not be parsed, `link` is empty and the run is written as ordinary text. A
  // valid link overrides the run's own colour and is underlined even if the run is not.
  const style = {
    bold: run.isBold,
    italics: run.isItalic,
    strike: run.isStrike,
    underline: run.isUnderline || link ? {} : undefined,
    color: link ? LINK_COLOR : run.color && hexDigits(run.color),
    ...(run.isCode && { font: CODE_FONT, shading: { type: ShadingType.CLEAR, fill: CODE_FILL } }),
  };
  const children = textRuns(run.text, style, writing);
  return link ? [new ExternalHyperlink({ link, children })] : children;
}
