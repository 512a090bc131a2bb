/** A step is a table of one cell, which keeps it on one page and gives it its colour. */
import {
  Bookmark,
  BorderStyle,
  ExternalHyperlink,
  Paragraph,
  ShadingType,
  type Table,
  TableCell,
  TableRow,
} from 'docx';
import { stepTypeStyles } from '../../paged/step-types';
import type { DocxPicture, DocxStep } from '../content';
import { directionIn, paragraphDirection, textRuns } from './direction';
import { gap, image, plainTable } from './elements';
import { STEP_MARGINS, stepIndent, stepPictureSize, TEXT_WIDTH } from './geometry';
import { descriptionParagraphs, type Writing } from './rich-text';
import { mayExceedPage } from './step-height';

const BORDER = { style: BorderStyle.SINGLE, size: 4, color: 'DDDDDD' };
const SUB_STEP_PICTURE_MARGIN = 240;
const PICTURE_GAP = 120;

/** The name of the bookmark on a step's title. */
export function bookmarkOf(position: number): string {
  // Positions count from 0, so the first step is `step_1`. The index builds its links with the
  // same function, and both must pass the position within `writing.steps`.
  return `step_${position + 1}`;
}

export function stepBlock(step: DocxStep, position: number, writing: Writing): Table {
  // A type without a style gives a step without box and border, and its title takes the primary
  // colour.
  const style = stepTypeStyles[step.type];
  const indent = stepIndent(step.level);
  const direction = directionIn(step.title, writing);
  // The index gathers headings 2 and 3, so a title with another level would drop out of it when
  // the field is updated.
  const title = new Paragraph({
    heading: step.level === 0 ? 'Heading2' : 'Heading3',
    indent: { left: indent },
    // The cell's margin already sets it off.
    spacing: { before: 0 },
    keepNext: true,
    keepLines: true,
    ...paragraphDirection(direction),
    children: [
      new Bookmark({
        id: bookmarkOf(position),
        children: textRuns(
          step.title,
          { bold: true, color: style?.title ?? writing.primaryColor },
          direction,
        ),
      }),
    ],
  });
  const description = descriptionParagraphs(step.description, { indent }, writing);
  // The cell has to end with a paragraph. Without a picture that holds by itself: the last child
  // is the title, a paragraph of the description or the gap after its table.
  const children: (Paragraph | Table)[] = [title, ...description];
  if (step.picture) {
    // Without a description the picture follows the title directly.
    if (description.length > 0) children.push(gap(PICTURE_GAP));
    children.push(pictureTable(step, step.picture, writing), gap());
  }
  const cell = new TableCell({
    children,
    margins: STEP_MARGINS,
    ...(style && {
      shading: { type: ShadingType.CLEAR, fill: style.box },
      borders: { top: BORDER, bottom: BORDER, left: BORDER, right: BORDER },
    }),
  });
  // A step that surely fits moves to the next page as a whole. One estimated as too tall may break
  // across pages.
  const cantSplit = !mayExceedPage(step, writing);
  // The table spans the full text width at every level. Sub-steps are indented inside the cell, so
  // the boxes line up.
  return plainTable([new TableRow({ children: [cell], cantSplit })], [TEXT_WIDTH]);
}

/**
 * A table of its own, whose row may not split, holds the picture. The margin of a sub-step adds to
 * the paragraph's indent. At level 2 that makes 1440 + 240 twips, and the widest picture, about
 * 6467 twips, still fits into the 8546 available.
 */
function pictureTable({ level, link }: DocxStep, picture: DocxPicture, writing: Writing): Table {
  const run = image(picture, stepPictureSize(picture));
  const paragraph = new Paragraph({
    children: [link ? new ExternalHyperlink({ link, children: [run] }) : run],
    ...paragraphDirection(writing),
    alignment: writing.layout.contentImageAlignment === 'center' ? 'center' : undefined,
    indent: { left: stepIndent(level) },
    keepLines: true,
  });
  const margins = { top: 0, bottom: 0, right: 0, left: level > 0 ? SUB_STEP_PICTURE_MARGIN : 0 };
  const cell = new TableCell({ children: [paragraph], margins });
  const width = TEXT_WIDTH - STEP_MARGINS.left - STEP_MARGINS.right;
  return plainTable([new TableRow({ children: [cell], cantSplit: true })], [width]);
}
